import type { OperationInput, OperationState } from "@shared/records/zol-operations";
import type { ZolResult } from "@shared/records/zol-result";
import { createEmitter } from "@shared/util/emitter";

const answers = createEmitter<[workspaceId: string, reply: ZolResult<OperationState>]>();

/** Calls back with the reply to each write. */
export const onAnswered = answers.on;

/** Sends a request as it is. */
export async function requestOperation(workspaceId: string, input: OperationInput) {
  const reply = await oruDesktop.zol.operation(workspaceId, input);
  answers.emit(workspaceId, reply);
  return reply;
}

interface Operation extends Pick<OperationInput, "requestId" | "action"> {
  /** The model that the form was made from; unless given, the one that the state was read under. */
  model?: Pick<OperationState, "modelDigest">;
  /** Throws when an entry can't be right. */
  values(): OperationInput["values"];
}

/** The request for one action on a state, as the user has seen that. */
export function operationOn(
  state: OperationState,
  { requestId, model = state, action, values }: Operation,
): OperationInput {
  const { kind, reference, revision } = state;
  const { modelDigest = "" } = model;
  return { kind, reference, revision, modelDigest, requestId, action, values: values() } as OperationInput;
}

/** Sends what was typed. When that can't be right nothing goes out, and the dialog lets the user correct it. */
export async function sendOperation(
  workspaceId: string,
  state: OperationState,
  operation: Operation,
): Promise<ZolResult<OperationState>> {
  let input: OperationInput;
  try {
    input = operationOn(state, operation);
  } catch {
    return { ok: false, error: "invalid", definitive: true };
  }
  return requestOperation(workspaceId, input);
}
