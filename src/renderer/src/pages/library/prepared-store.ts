import type { ContentSnapshot } from "@shared/content/types";
import type { IpcResult } from "@shared/ipc/ipc-result";

/** The workspace's store; one that was never used starts blank. */
export async function preparedStore(workspaceId: string): Promise<IpcResult<ContentSnapshot>> {
  const store = await oruDesktop.content.get(workspaceId);
  if (!store.ok || store.value.initialized) return store;
  return oruDesktop.content.command(workspaceId, { type: "initialize", starter: "blank" });
}
