import type { Store } from "./store";

// An answer of the host may arrive after the user has moved on. An action takes one of these checks before its
// first wait and, when the check fails after a wait, drops the answer without a word, failures included.

export type StillCurrent = () => boolean;

/** Holds until the next change of session or workspace begins. */
export function watchGeneration({ memory }: Store): StillCurrent {
  const generation = memory.sessionLoadGeneration;
  return () => memory.sessionLoadGeneration === generation;
}

/** Also ends when the host makes another workspace active. */
export function watchChat(store: Store): StillCurrent {
  const sameGeneration = watchGeneration(store);
  const workspaceId = store.get().activeWorkspace?.id;
  return () => sameGeneration() && store.get().activeWorkspace?.id === workspaceId;
}

/** Also ends when the host makes another runtime active. */
export function watchRuntime(store: Store): StillCurrent {
  const sameChat = watchChat(store);
  const runtimeId = store.get().activeSessionRuntimeId;
  return () => sameChat() && store.get().activeSessionRuntimeId === runtimeId;
}

/** Overtakes everything that still waits on behalf of the chat on view. */
export function beginChatChange(store: Store): StillCurrent {
  store.memory.sessionLoadGeneration++;
  return watchGeneration(store);
}

/** Until the change is made, nobody can tell which conversation the user is writing to. */
export function duringChatChange({ memory }: Store, change: Promise<void>): Promise<void> {
  const made = change.finally(() => {
    if (memory.chatChange === made) memory.chatChange = null;
  });
  memory.chatChange = made;
  return made;
}

/** A session switch is under way that nothing has overtaken; it will fill the chat. */
export function isSwitchPending({ memory }: Store): boolean {
  return memory.pendingSwitch?.isCurrent() ?? false;
}
