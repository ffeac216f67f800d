/*
 * Checks what one account may do through its two hosted workspaces, the personal "home" and the
 * agency's "office". Each test calls `connect`, which starts a service of its own and signs in to
 * both, so no data passes from one test to another. The requests go through the product's own
 * connection code, and some results are then checked in the service's state as well.
 */
import { createShareKey, publicKeyOf, signatureHeaders } from "@main/comms/shares/share-batch";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { expect, test } from "vitest";
import type { Draft } from "./hosted/private/mail";

const PEOPLE = "/api/v2/directory/people";
const DRAFTS = "/api/v2/private/mailboxes/mailbox-work/drafts";
const CLIENTS = "/api/v2/enterprise/client-conversations";

/**
 * One shape for the replies of several endpoints, each of which is read only for the part it
 * returns. The casts to it check nothing at run time.
 */
interface Reply {
  data: { people: { id: string }[]; point: { id: string }; points: object[]; draft: Draft };
}

/** Signed in to both workspaces of the account. */
async function connect() {
  const service = await startHostedService();
  const { hosted } = openConnections();
  const personal = await signIn(hosted, service, "home", "personal");
  const agency = await signIn(hosted, service, "office", "agency");
  // Both bindings must name the same account; otherwise the tests would compare two strangers
  // instead of two workspaces of one person.
  expect(agency.binding.accountId).toBe(personal.binding.accountId);
  return { service, hosted, personal, agency };
}

test("the account's own space opens topics, people and mail, the agency its clients", async () => {
  const { hosted, personal, agency } = await connect();
  expect(personal).toMatchObject({ binding: { visibility: "personal" }, availability: "connected" });
  expect(agency).toMatchObject({ binding: { visibility: "agency" }, workspaceSlug: "morlex-enterprise" });
  // Access is checked in both directions: topics open for "home" and are denied to "office", while
  // client conversations are refused to "home".
  await hosted.privateTopicAccess("home");
  await expect(hosted.privateTopicAccess("office")).rejects.toThrow("access-denied");
  await expect(hosted.enterpriseCommsRequest("home", CLIENTS, "GET", undefined, {})).rejects.toThrow();
});

test("a person is found by name, and keeps what is added", async () => {
  const { hosted } = await connect();
  // The body may be an object or raw bytes, since the photo is sent as it is and not as JSON.
  const ask = (path: string, method: string, body?: Record<string, unknown> | Uint8Array<ArrayBuffer>) =>
    hosted.privatePeopleRequest("home", `${PEOPLE}${path}`, method, body) as Promise<Reply>;
  const found = (await ask("?q=ben&limit=100", "GET")).data.people[0]!;
  const { point } = (await ask(`/${found.id}/contact-points`, "POST", { kind: "phone", value: "5550100200" }))
    .data;
  // Only the labels are sent. The read below still expects the number, so a PATCH must leave the
  // fields it does not name alone.
  await ask(`/${found.id}/contact-points/${point.id}`, "PATCH", { labels: ["mobile"] });
  await ask(`/${found.id}/photo`, "PUT", new Uint8Array([1, 2, 3]));
  expect((await ask(`/${found.id}`, "GET")).data).toMatchObject({
    person: { name: "Ben Carter" },
    points: [{ id: point.id, value: "5550100200", labels: ["mobile"] }],
    photoAvailable: true,
  });
  // "AQID" is base64 for the bytes 1, 2 and 3 that were uploaded.
  expect(await ask(`/${found.id}/photo`, "GET")).toEqual({ mime: "image/webp", base64: "AQID" });
  await ask(`/${found.id}/contact-points/${point.id}`, "DELETE");
  expect((await ask(`/${found.id}`, "GET")).data.points).toEqual([]);
  // A note with nothing but its kind is refused.
  await expect(ask(`/${found.id}/details`, "POST", { kind: "note" })).rejects.toThrow("invalid");
});

test("a draft changes only for whoever has seen it", async () => {
  const { service, hosted } = await connect();
  const letter = {
    threadId: "thread-lisbon",
    parentMessageId: "source-m1",
    to: ["ada@example.test"],
    cc: [],
    subject: "Re: Lisbon",
  };
  // Each save sends the whole letter, with the given fields laid over it, so an update carries the
  // recipients and the subject again.
  const save = (path: string, method: string, body: object) =>
    hosted.privateMailRequest("home", path, method, { ...letter, ...body }) as Promise<Reply>;
  const { draft } = (await save(DRAFTS, "POST", { bodyText: "Yes" })).data;
  // Holds the revision from the creation and is sent twice on purpose. The first PUT moves the
  // draft on, so the second names a revision that is no longer current and meets a conflict.
  const change = { bodyText: "Yes, please", expectedRevision: draft.revision };
  await save(`${DRAFTS}/${draft.draftId}`, "PUT", change);
  await expect(save(`${DRAFTS}/${draft.draftId}`, "PUT", change)).rejects.toThrow("draft-conflict");
  // The draft is looked up by the message it answers, without its id, as someone reopening the
  // thread would do.
  const found = hosted.privateMailRequest("home", `${DRAFTS}?parentMessageId=source-m1`, "GET");
  await expect(found).resolves.toMatchObject({ data: { draft: { bodyText: "Yes, please" } } });
  // The update must have changed the one draft and not added another.
  expect((await service.state()).drafts).toHaveLength(1);
});

test("a memory that comes twice is kept once", async () => {
  const { service, hosted } = await connect();
  await signIn(hosted, service, PERSONAL_CONTENT_WORKSPACE_ID);
  // The key is what marks the second push as a repeat.
  const records = [{ value: "Ada likes trains", kind: "comms", idempotencyKey: "comms:1" }];
  const push = () =>
    hosted.request(PERSONAL_CONTENT_WORKSPACE_ID, "/api/v1/oru/personal-memory", { records });
  // Both pushes must get the same reply, so a sender that repeats one cannot tell the difference.
  // The array match below also fails if a second copy was stored.
  expect(await push()).toEqual(await push());
  expect((await service.state()).memories).toMatchObject(records);
});

test("a client's team receives only what was signed with the key of the share", async () => {
  const { service, hosted } = await connect();
  // The private half stays with the sender and signs; only the public half is registered with the
  // share.
  const key = createShareKey();
  const [at, chatId] = [new Date().toISOString(), "whatsapp:1203630250001@g.us"];
  const coverage = { coverageFirstAt: at, coverageLastAt: at, coverageNote: "All of it" };
  // Turns the body into JSON exactly as `sign` does below. The signature covers that text, so the
  // two must keep serializing alike, down to the order of properties.
  const send = (path: string, method: string, body: object, headers = {}) =>
    hosted.enterpriseCommsRequest("office", path, method, JSON.stringify(body), headers);
  const { shareId } = (await send(CLIENTS, "POST", {
    partnerId: "p_dunn",
    provider: "whatsapp",
    sourceAccountId: "phone",
    sourceChatId: chatId,
    chatName: "Dunn Family",
    publicKey: publicKeyOf(key),
    ...coverage,
    confirmShare: true,
  })) as { shareId: string };

  const path = `${CLIENTS}/${shareId}/batches`;
  const message = { sourceId: "source-W1", sender: "Mara", at, text: "Hello" };
  const batch = {
    provider: "whatsapp",
    chatId,
    observedAt: at,
    final: true,
    messages: [message],
    ...coverage,
  };
  const sign = (body: object, by = key) => signatureHeaders(by, path, JSON.stringify(body));
  // Kept in a variable so that the very same headers can be sent a second time.
  const signed = sign(batch);
  await send(path, "POST", batch, signed);
  await expect(send(path, "POST", batch, signed), "sent again").rejects.toThrow("draft-conflict");
  // The signature was made for a body with final set to false, while the body sent says true.
  await expect(send(path, "POST", batch, sign({ ...batch, final: false })), "changed").rejects.toThrow(
    "access-denied",
  );
  await expect(send(path, "POST", batch, sign(batch, createShareKey())), "foreign").rejects.toThrow(
    "access-denied",
  );
  // The same batch with newly made headers is accepted, so it is the reuse of headers that was
  // refused above. The conversation still holds the message once.
  await send(path, "POST", batch, sign(batch));
  expect((await service.state("agency")).sharedConversations).toMatchObject([
    { id: shareId, messages: [message] },
  ]);

  // The share is named in the path and again in the body as confirmation. Afterwards the agency's
  // state holds no conversation at all.
  await send(`${CLIENTS}/${shareId}`, "DELETE", { confirmShareId: shareId });
  expect((await service.state("agency")).sharedConversations).toEqual([]);
});
