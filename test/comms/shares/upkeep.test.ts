/*
 * Drives a started host against a service whose faults, state and log the tests control. A fault
 * is set on one route just before the request that is to meet it, and service.state then tells
 * what the service really holds, whatever the caller was told. That difference is the point: a
 * request can fail for the caller and still have left a share behind. Syncs run in the background
 * or on request, so the tests wait for a visible effect before they go on.
 */
import { CONVERSATIONS } from "@test/support/comms";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";
import { startCommsHost } from "../comms-host";

const PATH = "/api/v2/enterprise/client-conversations";
const BATCHES = `${PATH}/*`;

test("a shared conversation is kept in step, whether or not an outside model sorts the mail", async () => {
  const { request, comms, commands, service, workspace, workspaceManager } = await startCommsHost("agency");
  // Looks through the commands run so far, so once it is true it stays true; the check for false
  // has to come before consent is granted.
  const isSorted = () => commands().some((line) => line.startsWith("index classify"));
  const lastSync = async () => (await service.state("agency")).sharedConversations[0]!.lastSyncAt;
  comms.answer("index refresh", { stdout: { schema_version: 2, operation: "index" } });
  // Sorting fails whenever it is tried, so the second sync below has to finish in spite of it.
  comms.answer("index classify", { exit: 1 });

  // The share itself is made, but its first batch of messages is refused. The attach therefore
  // answers with syncPending, and lastSyncAt stays null until a later attempt gets through.
  await service.fault({ path: BATCHES, method: "POST", mode: "refuse", status: 503 });
  const share = { conversationId: CONVERSATIONS.family, partnerId: "p_dunn", confirmShare: true };
  const attached = await request({ kind: "clientConversationAttach", ...share });
  expect(attached).toMatchObject({ syncPending: true });
  await vi.waitFor(async () => expect(await lastSync()).not.toBeNull(), 20_000);
  expect(isSorted()).toBe(false);

  // The next one begins when its workspace is opened again.
  const first = await lastSync();
  await request({ kind: "aiConsentGrant", confirm: true });
  const other = await workspaceManager.createWorkspace("Other", tempDir("other"));
  await workspaceManager.setActiveWorkspace(other.id);
  await workspaceManager.setActiveWorkspace(workspace.id);
  await vi.waitFor(async () => expect(await lastSync()).not.toBe(first), 20_000);
  expect(isSorted()).toBe(true);
});

test("a share whose making got no answer is sent by the next sync; what never got there, or is gone, stays away", async () => {
  const { request, service, hosted, workspace } = await startCommsHost("agency");
  const shared = async () =>
    (await service.state("agency")).sharedConversations.map(({ id, messages, lastSyncAt }) => ({
      id,
      count: messages.length,
      isSynced: lastSyncAt !== null,
    }));
  const attach = async (conversationId: string, partnerId: string, mode: "drop-before" | "drop-after") => {
    // The caller sees "offline" in both modes. After drop-after the service has the share; after
    // drop-before it has nothing.
    await service.fault({ path: PATH, method: "POST", mode });
    const share = { conversationId, partnerId, confirmShare: true };
    await expect(request({ kind: "clientConversationAttach", ...share })).rejects.toThrow("offline");
  };
  await attach(CONVERSATIONS.mail, "p_moreau", "drop-after");
  const [{ id } = { id: "" }] = await shared();
  const body = JSON.stringify({ confirmShareId: id });
  // Deletes at the service directly and not through clientConversationDetach, so the attach that
  // got no answer is still unsettled on the host's side.
  await hosted.enterpriseCommsRequest(workspace.id, `${PATH}/${id}`, "DELETE", body);
  await attach(CONVERSATIONS.ben, "p_dunn", "drop-before");
  await attach(CONVERSATIONS.family, "p_dunn", "drop-after");
  // Of three attaches one share is left: mail was deleted, ben never arrived, and family arrived
  // without messages.
  expect(await shared()).toMatchObject([{ count: 0, isSynced: false }]);

  // Only a part gets there at first.
  await service.fault({ path: BATCHES, method: "POST", mode: "drop-after" });
  const sync = () => request({ kind: "clientConversationSync" });
  // Only the family share counts as attempted, so neither of the other two is made again. It fails
  // once because the answer to its batch is lost, and the second sync completes it.
  expect(await sync()).toMatchObject({ attempted: 1, failed: 1 });
  expect(await sync()).toMatchObject({ attempted: 1, failed: 0 });
  expect(await shared()).toMatchObject([{ count: 45, isSynced: true }]);
});

test("a share that is detached while a sync looks for it doesn't come back", async () => {
  const { request, service } = await startCommsHost("agency");
  const shares = async () => (await service.state("agency")).sharedConversations;
  await service.fault({ path: PATH, method: "POST", mode: "drop-after" });
  const share = { conversationId: CONVERSATIONS.family, partnerId: "p_dunn", confirmShare: true };
  await expect(request({ kind: "clientConversationAttach", ...share })).rejects.toThrow("offline");
  const [{ id } = { id: "" }] = await shares();

  const reads = async () =>
    (await service.log()).filter(({ method, path }) => method === "GET" && path === PATH);
  // Counted first, so that the wait below ends on the read made by this sync and not on an earlier
  // one.
  const before = (await reads()).length;
  // Holds the answer to the sync's lookup for a second, which leaves room for the detach to finish
  // in between.
  await service.fault({ path: PATH, method: "GET", mode: "delay", ms: 1_000 });
  const sync = request({ kind: "clientConversationSync" });
  await vi.waitFor(async () => expect((await reads()).length).toBeGreaterThan(before));
  await request({ kind: "clientConversationDetach", shareId: id, confirmRemove: true });
  // The sync has to end before the shares are read, or a share it brought back late would go
  // unnoticed.
  await sync;
  expect(await shares()).toEqual([]);
});
