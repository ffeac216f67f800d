import { onConnectionReplaced } from "@renderer/intake/wizard/connection-replaced";
import { useAppStore } from "@renderer/store/app-store";
import type { Unsubscribe } from "@shared/util/emitter";
import type { Explanation } from "./explanation";

/**
 * Explanations that went off the screen though the user hadn't closed them, so that they are there when the topic opens
 * again. They stay in memory, until the account or the workspace changes.
 */
const kept = new Map<string, Explanation>();
let stopWatching: Unsubscribe | null = null;

const keyOf = (owner: string, topicId: string) => JSON.stringify([owner, topicId]);
const activeId = () => useAppStore.getState().activeWorkspace?.id;

export function keptExplanation(owner: string, topicId: string): Explanation | undefined {
  return kept.get(keyOf(owner, topicId));
}

export function keepExplanation(owner: string, topicId: string, explanation: Explanation): void {
  const workspaceId = activeId();
  if (!workspaceId) return;
  kept.set(keyOf(owner, topicId), explanation);
  stopWatching ??= watch(workspaceId);
}

export function dropExplanation(owner: string, topicId: string): void {
  kept.delete(keyOf(owner, topicId));
  if (kept.size === 0) dropAll();
}

function dropAll(): void {
  kept.clear();
  stopWatching?.();
  stopWatching = null;
}

function watch(workspaceId: string): Unsubscribe {
  const stopAccount = onConnectionReplaced(workspaceId, dropAll);
  const stopWorkspace = useAppStore.subscribe(() => {
    if (activeId() !== workspaceId) dropAll();
  });
  return () => {
    stopAccount();
    stopWorkspace();
  };
}
