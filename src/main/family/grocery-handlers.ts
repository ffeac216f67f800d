import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { answering, refusal } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { GrocerySourcesService } from "./grocery-sources-service";

interface GroceryHandlerServices {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  sources: GrocerySourcesService;
}

const answer = answering(refusal(ZolReadError), "invalid");

/** The household's grocery weeks, and the folder that their calendar, requests and orders are collected from. */
export function registerGroceryHandlers(
  { handle, broadcast, shell }: IpcContext,
  { registry, records, sources }: GroceryHandlerServices,
): void {
  const ofWorkspace = <Value>(id: unknown, work: (workspaceId: string) => Promise<Value>) =>
    answer(async () => work((await registry.store(id)).workspaceId));

  /** Each connection has a folder of its own, and only those who may import learn anything of it. */
  async function withSources<Value>(workspaceId: string, work: (key: string) => Promise<Value>) {
    const identity = await records.connectionIdentity(workspaceId);
    const { canImport } = await records.groceries(workspaceId);
    ensure(canImport, "access-denied");
    const value = await work(`${workspaceId}:${identity}`);
    ensure((await records.connectionIdentity(workspaceId)) === identity, "disconnected");
    return value;
  }

  handle("groceries:read", (id) => ofWorkspace(id, (workspaceId) => records.groceries(workspaceId)));
  handle("groceries:command", (id, command) =>
    ofWorkspace(id, async (workspaceId) => {
      const reply = await records.groceries(workspaceId, command);
      broadcast("zol:changed", { workspaceId, reason: "content" });
      return reply;
    }),
  );
  handle("groceries:importSources", (id) =>
    ofWorkspace(id, (workspaceId) =>
      withSources(workspaceId, async (key) => {
        const [folder] = await shell.dialogs.open({ kind: "folder" });
        return folder ? sources.select(key, folder) : null;
      }),
    ),
  );
  handle("groceries:refreshSources", (id) =>
    ofWorkspace(id, (workspaceId) => withSources(workspaceId, (key) => sources.refresh(key))),
  );
}
