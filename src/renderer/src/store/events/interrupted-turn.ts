import { failRunningToolCalls } from "@renderer/transcript/reattached-tool-calls";
import { awaitsItsRun, unansweredPrompt } from "../chat/prompt-outcome";
import { idleTurnState } from "../chat/turn-state";
import { stopShownSubagents } from "../engine/subagent-slice";
import type { Store } from "../store";
import { handleTurnComplete } from "./turn-commit";

/** The engine is gone, and with it the open turn's closing events, its queue and all that still ran. */
export function closeInterruptedTurn(store: Store): void {
  stopShownSubagents(store);
  store.set({ pendingSteering: [], pendingFollowUp: [] });
  const { isStreaming, messages } = store.get();
  const prompt = unansweredPrompt(store);
  // The host restarts an engine with an outdated permission mode before it hands over the prompt.
  const isYetToBegin = prompt && awaitsItsRun(store, prompt);
  if (!isStreaming || isYetToBegin) return;

  store.set({ messages: failRunningToolCalls(messages) });
  handleTurnComplete(store, undefined, true);
  store.set(idleTurnState());
}
