import { isWithinSessionRoots } from "@main/sessions/oru-paths";
import { inspectSessionContent } from "@main/sessions/session-metadata";
import { pathExists } from "@main/util/path-exists";
import { t } from "@shared/i18n/translate";
import type { SessionRuntimeCloseResult, SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { setActiveWorkspace } from "../workspace-list";
import type { WorkspaceState } from "../workspace-state";
import type { RuntimeTable } from "./runtime-table";
import type { SessionRuntime } from "./session-runtime";

const isEmptySession = async (path: string) => (await inspectSessionContent(path)) === "empty";

/** Shows a session file in a workspace, or a new session for null. Starting its engine is up to the caller. */
export async function openSession(
  state: WorkspaceState,
  workspaceId: string,
  sessionPath: string | null,
): Promise<SessionRuntimeInfo> {
  const { registry, runtimes } = state;
  if (registry.activeId !== workspaceId) await setActiveWorkspace(state, workspaceId);
  registry.require(workspaceId);

  const owner = sessionPath === null ? null : runtimes.ownerOfFile(sessionPath);
  if (owner && owner.workspaceId !== workspaceId)
    throw new Error(t("errors.session.attachedToDifferentWorkspace"));
  const runtime = owner ?? runtimes.create(workspaceId, sessionPath);
  runtimes.activate(runtime);
  return runtime.snapshot();
}

/** The workspace's active runtime; when it has none, a new one on the given file. */
export function workspaceRuntime(
  { registry, runtimes }: WorkspaceState,
  workspaceId: string,
  sessionPath: string | null,
): SessionRuntime {
  registry.require(workspaceId);
  const current = runtimes.activeIn(workspaceId);
  if (current) return current;
  const created = runtimes.create(workspaceId, sessionPath);
  runtimes.activate(created);
  return created;
}

/** The newest other tab of the workspace, one with a session file if there is any. */
function replacementFor(runtimes: RuntimeTable, closing: SessionRuntime): SessionRuntime | undefined {
  const others = runtimes.inWorkspace(closing.workspaceId).filter((runtime) => runtime !== closing);
  return others.findLast((runtime) => runtime.sessionPath !== null) ?? others.at(-1);
}

/** The tab goes at once; the result follows when the engine has ended. No file is deleted here. */
export async function closeSession(
  runtimes: RuntimeTable,
  runtime: SessionRuntime,
): Promise<SessionRuntimeCloseResult> {
  const replacement = runtimes.isActive(runtime) ? replacementFor(runtimes, runtime) : undefined;
  runtimes.discard(runtime);
  if (replacement) runtimes.seat(replacement);
  runtimes.publish(runtime.snapshot());
  replacement?.emit();

  // An ending engine may still append its last messages, so the file is judged only afterwards.
  await runtime.engine.stopAndWait();
  const { sessionPath } = runtime;
  const empty = sessionPath === null || (await isEmptySession(sessionPath));
  const reopenedMeanwhile = sessionPath !== null && runtimes.ownerOfFile(sessionPath) !== null;
  return {
    runtimeId: runtime.id,
    workspaceId: runtime.workspaceId,
    sessionPath,
    replacementSessionPath: replacement?.sessionPath ?? null,
    empty,
    appCreated: runtime.appCreated && !reopenedMeanwhile,
    deleted: false,
  };
}

/** Closes the background tabs that were opened and never used. */
export async function pruneEmptySessions(runtimes: RuntimeTable): Promise<SessionRuntimeCloseResult[]> {
  const isAbandoned = (runtime: SessionRuntime) =>
    !runtime.closed &&
    !runtimes.isActive(runtime) &&
    runtime.activity === null &&
    runtime.launch === null &&
    runtime.status !== "starting";

  const closing: Promise<SessionRuntimeCloseResult>[] = [];
  for (const runtime of runtimes.all.filter(isAbandoned)) {
    const isEmpty = runtime.sessionPath !== null && (await isEmptySession(runtime.sessionPath));
    if (isEmpty && isAbandoned(runtime)) closing.push(closeSession(runtimes, runtime));
  }
  return Promise.all(closing);
}

/** The only condition under which a session file is deleted without the user asking for it. */
export async function isDisposableSessionFile(closed: SessionRuntimeCloseResult): Promise<boolean> {
  const { appCreated, empty, sessionPath } = closed;
  return (
    appCreated &&
    empty &&
    sessionPath !== null &&
    isWithinSessionRoots(sessionPath) &&
    pathExists(sessionPath)
  );
}
