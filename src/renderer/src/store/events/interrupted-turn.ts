import { failRunningToolCalls } from "@renderer/transcript/reattached-tool-calls";
import { awaitsItsRun, unansweredPrompt } from "../chat/prompt-outcome";
import { takeBackUnsaidSteers } from "../chat/sent-steers";
import { idleTurnState } from "../chat/turn-state";
import type { Store } from "../store";
import { handleTurnComplete } from "./turn-commit";

/** The engine is gone, and with it the open turn's closing events, its queue and the tools that still ran. */
export function closeInterruptedTurn(store: Store): void {
  store.set({ pendingSteering: [], pendingFollowUp: [] });
  takeBackUnsaidSteers(store);
  const { isStreaming, messages, streamingToolCalls } = store.get();
  const prompt = unansweredPrompt(store);
  // The host restarts an engine with an outdated permission mode before it hands over the prompt.
  const isYetToBegin = prompt && awaitsItsRun(store, prompt);
  if (!isStreaming || isYetToBegin) return;

  const calls = Array.from(
    streamingToolCalls,
    ([id, call]) => [id, call.isExecuting ? { ...call, isError: true } : call] as const,
  );
  store.set({ messages: failRunningToolCalls(messages), streamingToolCalls: new Map(calls) });
  handleTurnComplete(store, undefined, true);
  store.set(idleTurnState());
}
