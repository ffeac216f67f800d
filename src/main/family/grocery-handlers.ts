/*
 * Answers four channels about a workspace's groceries: reading them, sending a command, picking a
 * source folder and collecting from it again. Each call resolves its id through the registry and
 * turns a thrown error into a failed result. The two source calls also check permission before
 * collecting and the connection after it, then merge the outcome with what the plan already holds.
 */
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { IpcContext } from "@main/ipc/context";
import { appLog } from "@main/log/app-log";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { GrocerySources } from "@morlex/planning";
import type { ZolResult } from "@shared/records/zol-result";
import type { GrocerySourcesService } from "./grocery-sources-service";
import { keepEvidence } from "./keep-evidence";

interface GroceryHandlerServices {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  sources: GrocerySourcesService;
}

async function answer<Value>(work: () => Promise<Value>): Promise<ZolResult<Value>> {
  try {
    return { ok: true, value: await work() };
  } catch (error) {
    // This error brings its own code and `definitive` flag. Anything else is logged, and the page
    // learns just "invalid".
    if (error instanceof ZolReadError) {
      return { ok: false, error: error.code, definitive: error.definitive };
    }
    appLog.warn("records", "A grocery call failed", error);
    return { ok: false, error: "invalid", definitive: false };
  }
}

/** The household's grocery weeks, and the folder that their calendar, requests and orders are collected from. */
export function registerGroceryHandlers(
  { handle, broadcast, shell }: IpcContext,
  { registry, records, sources }: GroceryHandlerServices,
): void {
  // The store is looked up inside `answer`, so that a bad id also ends as a failed result and not
  // as a rejection.
  const ofWorkspace = <Value>(id: unknown, work: (workspaceId: string) => Promise<Value>) =>
    answer(async () => work((await registry.store(id)).workspaceId));

  /** Each connection has a folder of its own, and only those who may import learn anything of it. */
  async function withSources<Collected extends GrocerySources | null>(
    workspaceId: string,
    collect: (key: string) => Promise<Collected>,
  ) {
    // Read before anything else, so that a change during any of the later waits shows in the
    // second reading.
    const identity = await records.connectionIdentity(workspaceId);
    const { canImport, state } = await records.groceries(workspaceId);
    ensure(canImport, "access-denied");
    const collected = await collect(`${workspaceId}:${identity}`);
    // Collecting may wait for a dialog or run for minutes. What was gathered for one connection
    // must not be merged into the plan of another.
    ensure((await records.connectionIdentity(workspaceId)) === identity, "disconnected");
    return collected && keepEvidence(collected, state.sources);
  }

  handle("groceries:read", (id) => ofWorkspace(id, (workspaceId) => records.groceries(workspaceId)));
  handle("groceries:command", (id, command) =>
    ofWorkspace(id, async (workspaceId) => {
      const reply = await records.groceries(workspaceId, command);
      // Reached only when the command went through; one that throws announces no change.
      broadcast("zol:changed", { workspaceId, reason: "content" });
      return reply;
    }),
  );
  handle("groceries:importSources", (id) =>
    ofWorkspace(id, (workspaceId) =>
      withSources(workspaceId, async (key) => {
        const [folder] = await shell.dialogs.open({ kind: "folder" });
        // A closed dialog gives null, which `withSources` hands back without merging.
        return folder ? sources.select(key, folder) : null;
      }),
    ),
  );
  handle("groceries:refreshSources", (id) =>
    ofWorkspace(id, (workspaceId) => withSources(workspaceId, (key) => sources.refresh(key))),
  );
}
