/*
 * Sends a task's first prompt and settles the runtime when no agent run follows. The reply and the
 * `prompt_result` event may come in either order, so both paths share `runlessPromptRuns`: it
 * holds the run count from before the send while an outcome is awaited, and null once settled.
 */
import type { EventOfType } from "@shared/engine/events";
import {
  type PromptRefusal,
  promptRanWithoutAgent,
  promptRefusal,
  promptResultRefusal,
  reportsNoAgentRun,
  reportsPromptOutcome,
} from "@shared/engine/prompt-outcome";
import type { SessionRuntime } from "./session-runtime";

/**
 * Clears the marker first, so that whichever path comes second finds nothing left to settle.
 */
function settle(runtime: SessionRuntime, refusal: PromptRefusal | null): void {
  runtime.runlessPromptRuns = null;
  if (refusal === null) {
    runtime.setActivity("completed");
    return;
  }
  runtime.activity = "failed";
  runtime.promptRefusal = refusal.reason;
  runtime.touch();
  runtime.emit();
}

export function settleOnPromptResult(runtime: SessionRuntime, event: EventOfType<"prompt_result">): void {
  // With a marker of 2, a count still at 2 settles; at 3 a run has begun and the event is ignored.
  if (runtime.runlessPromptRuns === runtime.agentRunStarts) settle(runtime, promptResultRefusal(event));
}

/**
 * Sends the first prompt of a task. The task shows "working" until a turn ends it, so a prompt that starts no
 * turn (a refused one, a local command) has to be settled here.
 */
export async function sendTaskPrompt(runtime: SessionRuntime, message: string): Promise<void> {
  const { engine } = runtime;
  await engine.ensurePermissionGate();
  runtime.touch();
  const runsBefore = runtime.agentRunStarts;
  const runStarted = () => runtime.agentRunStarts !== runsBefore;
  const outcomeIsReported = reportsPromptOutcome(engine.getEngineKind());
  // Set before the send, since the event may overtake the reply.
  if (outcomeIsReported) runtime.runlessPromptRuns = runsBefore;

  const reply = await engine.sendCommand({ type: "prompt", message });
  if (runtime.closed || (outcomeIsReported && runtime.runlessPromptRuns === null)) return;
  const refusal = promptRefusal(reply);
  if (refusal) return settle(runtime, refusal);
  if (runStarted()) return;
  if (promptRanWithoutAgent(reply)) return settle(runtime, null);
  // The event settles it from here.
  if (outcomeIsReported) return;

  const state = await engine.sendCommand({ type: "get_state" });
  // Checked again, as a run may have started during the wait.
  if (!runtime.closed && !runStarted() && reportsNoAgentRun(state)) settle(runtime, null);
}
