import { CONVERSATIONS } from "@test/support/comms";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";
import { startCommsHost } from "../comms-host";

const BATCHES = "/api/v2/enterprise/client-conversations/*";

test("a shared conversation is kept in step, whether or not an outside model sorts the mail", async () => {
  const { request, comms, commands, service, workspace, workspaceManager } = await startCommsHost("agency");
  const isSorted = () => commands().some((line) => line.startsWith("index classify"));
  const lastSync = async () => (await service.state("agency")).sharedConversations[0]!.lastSyncAt;
  comms.answer("index refresh", { stdout: { schema_version: 2, operation: "index" } });
  comms.answer("index classify", { exit: 1 });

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
