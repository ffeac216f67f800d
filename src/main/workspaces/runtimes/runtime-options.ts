import { type OruStartOptions, withoutUndefined } from "@shared/engine/start-options";
import { withRepoMap } from "../linked/repo-map";
import type { WorkspaceState } from "../workspace-state";
import { finalizeStartOptions } from "./oru-start-options";
import { avoidResumeConflict, claimFolder } from "./resume-conflict";
import type { SessionRuntime } from "./session-runtime";

/**
 * The caller's options over the tab's folder and session file. Engine and permissions are settled last, since
 * the session file decides which engine runs and the permission switches differ between the engines.
 */
export async function runtimeStartOptions(
  state: WorkspaceState,
  runtime: SessionRuntime,
  requested: OruStartOptions,
): Promise<OruStartOptions> {
  const workspace = state.registry.require(runtime.workspaceId);
  const { sessionPath } = runtime;
  const keepsOwnFile = sessionPath !== null && !requested.sessionPath && !requested.forkSessionPath;
  const bound = { cwd: workspace.path, ...withoutUndefined(requested), ...(keepsOwnFile && { sessionPath }) };
  await claimFolder(state.runtimes, runtime, bound);
  const options = await avoidResumeConflict(state.runtimes, await finalizeStartOptions(bound));
  return withRepoMap(state, workspace.id, options);
}
