import { createEmitter } from "@shared/util/emitter";
import { createKeyedQueue } from "@shared/util/serial-queue";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { RuntimeTable } from "./runtimes/runtime-table";
import { WorkspaceEngines } from "./workspace-engines";
import { WorkspaceFiles } from "./workspace-files";
import { WorkspaceRegistry } from "./workspace-registry";

/** Everything the workspace manager owns. Its operations are functions over this record. */
export type WorkspaceState = ReturnType<typeof createWorkspaceState>;

export function createWorkspaceState(resolveAgentResource: (fileName: string) => string) {
  const registry = new WorkspaceRegistry();
  const engines = new WorkspaceEngines();
  return {
    resolveAgentResource,
    registry,
    engines,
    files: new WorkspaceFiles(registry),
    runtimes: new RuntimeTable(registry, engines),
    /** Per linked task, the repository its panels show; forgotten at quit. */
    focusedRepoByWorkspace: new Map<string, string>(),
    /** Per linked task, its checkouts are added and released one change at a time. */
    checkoutChanges: createKeyedQueue(),
    activeChanged: createEmitter<[workspaceId: string | null]>(),
    removed: createEmitter<[workspaceId: string]>(),
  };
}

/** Every listed workspace has an engine object and a file service of its own. */
export function equipWorkspace({ engines, files }: WorkspaceState, { id, path }: WorkspaceRecord): void {
  engines.ensure(id);
  files.ensure(id, path);
}
