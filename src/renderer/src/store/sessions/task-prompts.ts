import { isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { returnDraft } from "../chat/composer-slice";
import type { Store } from "../store";

/** A task's prompt is nowhere on the screen until its engine echoes it, so it is held until a turn begins with it. */
export function holdTaskPrompt(store: Store, runtime: SessionRuntimeInfo, prompt: string): void {
  store.memory.taskPrompts.set(runtime.runtimeId, prompt);
  settleTaskPrompt(store, runtime);
}

/** When the engine doesn't come up or refuses the prompt, or the task is stopped before, it goes to the composer. */
export function settleTaskPrompt(store: Store, runtime: SessionRuntimeInfo): void {
  const { taskPrompts } = store.memory;
  const text = taskPrompts.get(runtime.runtimeId);
  if (text === undefined) return;
  const isOver = runtime.closed || runtime.activity === "completed";
  const isUnsent = !isOver && (runtime.status === "error" || !isMidTurn(runtime));
  if (isOver || isUnsent) taskPrompts.delete(runtime.runtimeId);
  if (isUnsent) returnDraft(store, runtime.workspaceId, { text, attachments: [] });
}
