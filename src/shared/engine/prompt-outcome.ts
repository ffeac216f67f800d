import { isString } from "@shared/util/guards";
import type { AgentEngineKind } from "./engine-kind";
import type { EventOfType } from "./events";
import type { ResponseTo, RpcResponse } from "./rpc";

/** The engine's own reason for running no turn; it may be empty. */
export interface PromptRefusal {
  reason: string;
}

const refusal = (reason: unknown): PromptRefusal => ({ reason: isString(reason) ? reason : "" });

/** How an engine answers a failed preflight: no API key, an expired login, no model. */
export function promptRefusal(response: RpcResponse<unknown>): PromptRefusal | null {
  return response.success === false ? refusal(response.error) : null;
}

/** The prompt was a local command. */
export function promptRanWithoutAgent(response: ResponseTo<"prompt">): boolean {
  return response.data?.agentInvoked === false;
}

export function reportsNoAgentRun(state: ResponseTo<"get_state">): boolean {
  return state.success === true && state.data?.isStreaming === false;
}

/** Whether the engine settles every prompt with a `prompt_result` event. */
export function reportsPromptOutcome(engine: AgentEngineKind | null | undefined): boolean {
  return engine === "quon";
}

export function promptResultRefusal(event: EventOfType<"prompt_result">): PromptRefusal | null {
  return event.status === "error" ? refusal(event.error?.message) : null;
}
