import { symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { recordOf } from "@shared/util/loose";
import { signIn } from "@test/support/hosted-connection";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { startCommsHost } from "./comms-host";

const ADA = "person:ada";
const dataOf = (reply: CommsEnvelope) => recordOf(reply.data);

test("a person is linked only over a verified address", async () => {
  const { request } = await startCommsHost();
  const confirm = async (name: string) => {
    const { people } = dataOf(await request({ kind: "cloudPeople", q: name }));
    const cloudPersonId = (people as { id: string }[])[0]!.id;
    return request({ kind: "cloudLinkConfirm", id: ADA, cloudPersonId });
  };
  await expect(confirm("Ben")).rejects.toThrow(
    "A reviewed matching contact point is required to link this person",
  );
  await confirm("ada");
  await expect(request({ kind: "cloudLinkShow", id: ADA })).resolves.toMatchObject({
    link: { cloud_person_id: "hosted-ada" },
  });
});

test("a further address is accepted once the linked person of the directory has it", async () => {
  const { request, comms, commands } = await startCommsHost();
  const link = (cloud_person_id?: string) =>
    comms.answer("person-cloud-link show", {
      stdout: { schema_version: 2, operation: "person_cloud_link", link: { cloud_person_id } },
    });
  const candidate = (review_state: string) =>
    comms.answer("person-contact-candidates", {
      stdout: {
        schema_version: 2,
        operation: "person_contact_candidates",
        items: [{ review_state, value: "Ada.M@example.test" }],
      },
    });
  comms.answer("person-contact-review", { stdout: { schema_version: 2, operation: "updated" } });
  const candidateId = `contact:${"0".repeat(24)}`;
  const accept = (cloudPointId: unknown) =>
    request({ kind: "personContactReview", id: ADA, candidateId, decision: "accept", cloudPointId });

  link();
  candidate("pending");
  await expect(accept("p")).rejects.toThrow("A reviewed cloud People link is required");
  link("hosted-ada");
  await expect(accept("p")).rejects.toThrow("Cloud contact point read-back did not match this candidate");
  const point = { kind: "email", value: "ada.m@EXAMPLE.test" };
  const added = dataOf(await request({ kind: "cloudPointAdd", id: "hosted-ada", point }));
  const { id } = recordOf(added.point);
  candidate("accepted");
  await expect(accept(id)).rejects.toThrow("Contact candidate is no longer pending");
  expect(commands().filter((line) => line.startsWith("person-contact-review"))).toEqual([]);
  candidate("pending");
  await expect(accept(id)).resolves.toMatchObject({ operation: "updated" });
});

test("a reply is kept as a draft of the user's own mailbox", async () => {
  const { request, service, hosted, workspace } = await startCommsHost();
  const boxes = await request({ kind: "privateMailboxes" });
  expect(boxes).toMatchObject({
    operation: "private_mailboxes",
    connectUrl: `${service.origin}/personal/inbox/settings`,
    access: { read: true, draft: true, management: false },
  });
  const [mailbox] = dataOf(boxes).mailboxes as { id: string }[];
  const message = { mailboxId: mailbox!.id, parentMessageId: "m1" };
  const text = { threadId: "t1", to: ["ada@example.test"], cc: [], subject: "Re: Spring", bodyText: "Yes" };
  const save = { kind: "privateDraftSave", ...message, ...text };
  const draftOf = (reply: CommsEnvelope) => dataOf(reply).draft as { draftId: string; revision: string };

  const { draftId, revision } = draftOf(await request(save));
  const next = { ...save, bodyText: "No", draftId, expectedRevision: revision };
  await request(next);
  await expect(request(next)).rejects.toThrow("draft-conflict");
  expect(draftOf(await request({ kind: "privateDraftFind", ...message }))).toMatchObject({
    draftId,
    bodyText: "No",
  });

  const path = "/api/v2/private/mailboxes";
  const account = (await hosted.descriptor(workspace.id))?.binding.accountId;
  await service.fault({ mode: "refuse", path, status: 403 });
  await expect(request({ kind: "privateMailboxes" })).resolves.toMatchObject({
    data: { mailboxes: [] },
    grantRequired: true,
    ownerAccountId: account,
  });
  await service.fault({ mode: "refuse", path, status: 500 });
  await expect(request({ kind: "privateMailboxes" })).rejects.toThrow("offline");
});

test("only files that the user picks are read", async () => {
  const { request, shell } = await startCommsHost();
  const folder = tempDir();
  const upload = { kind: "cloudPhotoUpload", id: "hosted-ada" };
  await expect(request(upload)).resolves.toMatchObject({ operation: "cloud_photo_cancelled" });
  await expect(request({ kind: "pickDocument" })).resolves.toEqual({
    schema_version: 1,
    operation: "document_cancelled",
  });

  function pick(name: string, size: number) {
    const path = join(folder, name);
    writeFileSync(path, Buffer.alloc(size, 1));
    shell.dialogs.open.mockResolvedValueOnce([path]);
    return path;
  }
  for (const size of [0, 5 * 1024 * 1024 + 1]) {
    pick("photo.png", size);
    await expect(request(upload)).rejects.toThrow("Invalid photo size");
  }
  const photo = pick("photo.png", 5 * 1024 * 1024);
  await expect(request(upload)).resolves.toMatchObject({ operation: "cloud_photo_uploaded" });
  const link = join(folder, "link.png");
  symlinkSync(photo, link);
  shell.dialogs.open.mockResolvedValueOnce([link]);
  await expect(request(upload)).rejects.toThrow("ELOOP");

  pick("ticket.pdf", 10);
  await expect(request({ kind: "pickDocument" })).resolves.toMatchObject({ operation: "document" });
});

test("setting up a source says so where it can't be opened", async () => {
  const { request, shell } = await startCommsHost();
  const setUp = () => request({ kind: "cloudSourceSetup", source: "whatsapp" });
  const { platform } = process;
  try {
    Object.defineProperty(process, "platform", { value: "linux" });
    await expect(setUp()).rejects.toThrow("This source can only be set up on a Mac");
    expect(shell.opener.openUrl).not.toHaveBeenCalled();
    Object.defineProperty(process, "platform", { value: "darwin" });
    await expect(setUp()).resolves.toEqual({ schema_version: 2, operation: "source_setup" });
    shell.opener.openUrl.mockRejectedValueOnce(new Error("exit code 1"));
    await expect(setUp()).rejects.toThrow("WhatsApp is not installed");
  } finally {
    Object.defineProperty(process, "platform", { value: platform });
  }
});

test("memories wait for personal access, and for the service", async () => {
  const { request, service, hosted } = await startCommsHost();
  const { items } = await request({ kind: "conversations" });
  const id = (items as { id: string }[])[0]!.id;
  const { records } = await request({ kind: "memoryPreview", id });
  const push = { kind: "memoryPush", id, messageIds: [(records as { id: string }[])[0]!.id], confirm: true };
  await expect(request(push)).rejects.toThrow("Reconnect personal access to remember in Sefa");
  await signIn(hosted, service, "personal-content", "personal");
  await expect(request({ ...push, seen: ["Other words"] })).rejects.toThrow("memory-changed");
  await service.fault({ mode: "refuse", path: "/api/v1/oru/personal-memory", status: 503, times: 2 });
  await expect(request(push)).resolves.toMatchObject({ operation: "memory_queued", count: 1, queued: 1 });
  await expect(request(push)).resolves.toMatchObject({ operation: "memory_pushed", count: 1 });
});
