import { watchChat } from "../overtaken";
import type { Store } from "../store";

/** False when the user turns to another workspace before it is known which conversation is on view. */
export async function settledWorkspace({ get, memory }: Store): Promise<boolean> {
  const workspaceId = get().activeWorkspace?.id;
  // The host leaves a workspace before the page does.
  await memory.workspaceActivations(() => {});
  // Resuming the last session changes the chat too, but it is the chat the user is writing to.
  if (memory.pendingLastSessionOpen) await memory.pendingLastSessionOpen;
  while (memory.chatChange) await memory.chatChange;
  return get().activeWorkspace?.id === workspaceId;
}

/**
 * Starts the engine if it doesn't run, and lets the chat finish loading. False when it did not start, or when
 * the user has moved on meanwhile: what they asked for must not reach another session's engine.
 */
export async function readyEngine(store: Store): Promise<boolean> {
  const { get, memory } = store;
  if (!(await settledWorkspace(store))) return false;
  const isCurrent = watchChat(store);
  if (get().oruStatus !== "running") await get().startOru();
  // A history that finds a new line in the chat would stand back until the turn has ended.
  while (memory.historyLoad) await memory.historyLoad.done;
  return isCurrent() && get().oruStatus === "running";
}
