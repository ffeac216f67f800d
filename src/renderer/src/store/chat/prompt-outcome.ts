import type { EventOfType } from "@shared/engine/events";
import {
  type PromptRefusal,
  promptRanWithoutAgent,
  promptRefusal,
  promptResultRefusal,
  reportsNoAgentRun,
  reportsPromptOutcome,
} from "@shared/engine/prompt-outcome";
import type { ResponseTo } from "@shared/engine/rpc";
import type { SentPrompt } from "../memory";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { addSystemLine, engineErrorText } from "./system-lines";
import { idleTurnState } from "./turn-state";

// A turn that runs ends by the engine's events. These end the turn of a prompt that ran none.

export async function settlePromptReply(
  store: Store,
  prompt: SentPrompt,
  reply: ResponseTo<"prompt">,
): Promise<void> {
  const refusal = promptRefusal(reply);
  if (refusal || promptRanWithoutAgent(reply)) return endTurnWithoutAgent(store, prompt, refusal);
  if (!awaitsItsRun(store, prompt) || reportsPromptOutcome(store.get().oruEngine)) return;

  // This engine says nothing when an extension command took the prompt; its state does.
  const state = await quietly(store.bridge.session.getState());
  if (state && reportsNoAgentRun(state) && awaitsItsRun(store, prompt))
    endTurnWithoutAgent(store, prompt, null);
}

export function settlePromptResult(store: Store, event: EventOfType<"prompt_result">): void {
  const { memory } = store;
  const prompt = memory.latestPrompt;
  // A run's result comes after its end, so the next prompt may be on its way by then.
  const belongsToEarlierRun = memory.agentRunStarts > memory.runsAtLastResult && !prompt?.replied;
  memory.runsAtLastResult = memory.agentRunStarts;
  if (prompt && !belongsToEarlierRun && awaitsItsRun(store, prompt))
    endTurnWithoutAgent(store, prompt, promptResultRefusal(event));
}

/** The prompt of the chat on view whose call is still out; the call's outcome will be shown. */
export function unansweredPrompt({ memory }: Store): SentPrompt | undefined {
  const prompt = memory.latestPrompt;
  return prompt?.generation === memory.sessionLoadGeneration && !prompt.replied ? prompt : undefined;
}

export function markNotInSession({ get, set }: Store, lineId: string): void {
  set({
    messages: get().messages.map((line) =>
      line.id === lineId ? { ...line, notInSession: true, unsaid: undefined } : line,
    ),
  });
}

export function awaitsItsRun({ memory }: Store, { generation, runsAtSend }: SentPrompt): boolean {
  return memory.sessionLoadGeneration === generation && memory.agentRunStarts === runsAtSend;
}

export function endTurnWithoutAgent(store: Store, prompt: SentPrompt, refusal: PromptRefusal | null): void {
  const { get, set } = store;
  // An engine may report one outcome twice, in its reply and in an event.
  if (prompt.settled) return;
  prompt.settled = true;
  if (refusal) addSystemLine(store, engineErrorText(refusal.reason));
  markNotInSession(store, prompt.lineId);
  set(idleTurnState());
  void get().refreshSessionState();
}
