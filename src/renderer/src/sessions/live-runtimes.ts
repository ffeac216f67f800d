import { getSessionTitle } from "@renderer/sessions/session-title";
import { useAppStore } from "@renderer/store/app-store";
import { pathsEqual } from "@shared/files/path-compare";
import type { SessionListEntry } from "@shared/sessions/types";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

/** A runtime together with what the page knows of its workspace and its conversation. */
export interface LiveRuntime {
  runtime: SessionRuntimeInfo;
  workspace: WorkspaceRecord | undefined;
  session: SessionListEntry | undefined;
}

const store = useAppStore.getState;

/** The runtimes of all workspaces that run or have something to tell: those that `lead` first, else by arrival. */
export function useLiveRuntimes(
  leads: (runtime: SessionRuntimeInfo) => boolean = () => false,
): LiveRuntime[] {
  const runtimes = useAppStore((state) => state.sessionRuntimes);
  const workspaces = useAppStore((state) => state.workspaces);
  const sessions = useAppStore((state) => state.sessionList);
  return Object.values(runtimes)
    .filter(({ status, activity }) => status !== "stopped" || activity !== null)
    .sort((a, b) => Number(leads(b)) - Number(leads(a)))
    .map((runtime) => ({
      runtime,
      workspace: workspaces.find(({ id }) => id === runtime.workspaceId),
      session: sessions.find(({ path }) => runtime.sessionPath && pathsEqual(path, runtime.sessionPath)),
    }));
}

/** The conversations whose agent waits for an answer, but not the shown one, which has its question on screen. */
export function useQuestionsElsewhere(): LiveRuntime[] {
  const shownId = useAppStore((state) => state.activeSessionRuntimeId);
  return useLiveRuntimes().filter(
    (live) => live.runtime.hasQuestion && live.runtime.runtimeId !== shownId && canOpenRuntime(live),
  );
}

export function conversationTitle({ session }: LiveRuntime): string | undefined {
  return session && getSessionTitle(session.name, session.sessionId, session.preview);
}

export function canOpenRuntime({ runtime, workspace }: LiveRuntime): boolean {
  return Boolean(runtime.sessionPath && workspace);
}

export async function openRuntime({ runtime, workspace, session }: LiveRuntime): Promise<void> {
  if (!runtime.sessionPath || !workspace) return;
  if (session) return store().openSessionItem(session);
  if (!(await store().activateWorkspace(workspace.id, { awaitingSession: true }))) return;
  await store().switchSession(runtime.sessionPath, workspace.path);
  store().setCurrentView("chat");
}

export async function reviewRuntime(live: LiveRuntime): Promise<void> {
  await openRuntime(live);
  if (store().activeSessionRuntimeId === live.runtime.runtimeId) store().setCurrentView("diff");
}
