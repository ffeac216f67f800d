import { isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { returnDraft } from "../chat/composer-slice";
import type { Store } from "../store";

/** A task's prompt is nowhere on the screen until its engine echoes it, so it is held while that engine starts. */
export function holdTaskPrompt(store: Store, runtime: SessionRuntimeInfo, prompt: string): void {
  store.memory.taskPrompts.set(runtime.runtimeId, prompt);
  settleTaskPrompt(store, runtime);
}

/** When the engine doesn't come up, or the task is stopped before it does, the prompt goes to the composer. */
export function settleTaskPrompt(store: Store, runtime: SessionRuntimeInfo): void {
  const { taskPrompts } = store.memory;
  const text = taskPrompts.get(runtime.runtimeId);
  if (text === undefined) return;
  const isOver = runtime.status === "running" || runtime.closed;
  const isUnsent = !isOver && (runtime.status === "error" || !isMidTurn(runtime));
  if (isOver || isUnsent) taskPrompts.delete(runtime.runtimeId);
  if (isUnsent) returnDraft(store, runtime.workspaceId, { text, attachments: [] });
}
