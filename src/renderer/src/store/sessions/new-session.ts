import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { showWaiting } from "../chat/owned-messages";
import { askedInMode } from "../chat/send-prompt";
import { reportFailure } from "../chat/system-lines";
import { engineFields } from "../engine/engine-fields";
import { beginChatChange, type StillCurrent } from "../overtaken";
import type { Store } from "../store";
import { inWorkspace } from "../workspaces/activation";
import { scheduleSessionListRefresh } from "./session-list-slice";
import {
  awaitsEngine,
  clearShownSession,
  latestSnapshot,
  type RuntimeReply,
  showActivationFailure,
} from "./shown-session";

const MAX_TASK_TAB_NAME = 60;

export interface TaskRequest {
  workspaceId: string;
  prompt: string;
  /** Runs the task in a Git worktree of its own. */
  isolated?: boolean;
  /** Gets the line that a failure leaves in the chat, which may be out of sight. */
  onFailure?(line: string): void;
}

export async function createNewSession(store: Store): Promise<void> {
  const isCurrent = beginChatChange(store);
  // What is typed from now on is for the new one.
  store.set({ composerFocusRequested: true });
  try {
    const reply = await store.get().inShownWorkspace<RuntimeReply>(() => store.bridge.session.createNew());
    if (!reply || !isCurrent()) return;
    if ("success" in reply)
      return showActivationFailure(store, reply.error, "store.messages.cannotCreateSession");
    showNewRuntime(store, latestSnapshot(store, reply));
    store.set({ sessionLoading: false, composerFocusRequested: true });
  } catch (error) {
    if (!isCurrent()) return;
    store.set({ sessionLoading: false });
    reportFailure(store, "store.messages.newSessionError", error);
  }
}

/** In the place of the last session, which ended the page before it was drawn. */
export async function avoidLastSession(store: Store): Promise<void> {
  if (!store.get().activeWorkspace) return;
  await createNewSession(store);
  store.get().addNotice(t("store.messages.lastSessionUndrawn"));
}

export async function launchTask(store: Store, task: TaskRequest): Promise<boolean> {
  const { bridge, get, set } = store;
  const prompt = task.prompt.trim();
  let isCurrent: StillCurrent = () => true;
  try {
    if (!prompt || !(await get().activateWorkspace(task.workspaceId, { awaitingSession: true })))
      return false;
    const place = task.isolated ? await openTaskWorktree(store, task.workspaceId, prompt) : task;
    if (!place) return false;

    // The host shows a task's workspace, whichever was asked for meanwhile.
    const reply = await inWorkspace(store, place.workspaceId, { awaitingSession: true }, () => {
      isCurrent = beginChatChange(store);
      return bridge.session.launchTask({
        workspaceId: place.workspaceId,
        prompt: askedInMode(store, prompt),
      });
    });
    if (!isCurrent()) return false;
    const runtime = latestSnapshot(store, reply);
    showNewRuntime(store, runtime);
    set({ sessionLoading: awaitsEngine(runtime), composerFocusRequested: true });
    // The host owns its prompt.
    showWaiting(store);
    if ("notice" in place && place.notice) store.get().addNotice(t(place.notice));
    return true;
  } catch (error) {
    const line = t("store.messages.taskLaunchError", { detail: errorMessage(error) });
    if (isCurrent()) await reportFailedLaunch(store, line);
    task.onFailure?.(line);
    return false;
  }
}

async function reportFailedLaunch(store: Store, line: string): Promise<void> {
  // A workspace entered for the task shows no session yet, although a prompt would reach its last one.
  if (store.get().sessionLoading) await store.get().openLastSession();
  store.get().addNotice(line);
}

/** Undefined when the user chose to stay where they are. */
async function openTaskWorktree({ bridge, get }: Store, sourceWorkspaceId: string, taskPrompt: string) {
  const firstLine = taskPrompt.split("\n", 1)[0]?.trim() ?? "";
  const name = firstLine.slice(0, MAX_TASK_TAB_NAME) || t("store.messages.defaultTaskLabel");
  const known = get().workspaces;
  const tab = await bridge.workspace.createTab({ name, sourceWorkspaceId, taskPrompt, startOru: false });
  await get().loadWorkspaces();
  if (!(await get().activateWorkspace(tab.id, { awaitingSession: true }))) return undefined;
  const reused = tab.managed === false || known.some(({ id }) => id === tab.id);
  // The task may well be about the changes that its checkout lacks.
  const lack = tab.sourceWasDirty ? "store.messages.tabFromLastCommit" : undefined;
  return { workspaceId: tab.id, notice: reused ? "store.messages.reusedWorktree" : lack } as const;
}

function showNewRuntime(store: Store, runtime: SessionRuntimeInfo): void {
  clearShownSession(store);
  store.set({
    ...engineFields(runtime),
    // The host is about to start it.
    ...(runtime.status === "stopped" && { oruStatus: "starting" }),
    activeSessionRuntimeId: runtime.runtimeId,
  });
  store.get().setCurrentView("chat");
  scheduleSessionListRefresh(store);
}
