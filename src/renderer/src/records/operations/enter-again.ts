import type { PendingOperation } from "@shared/records/pending-writes";
import type { OperationInput, OperationReadInput, OperationState } from "@shared/records/zol-operations";
import type { ZolResult } from "@shared/records/zol-result";
import { withBoth } from "./brief-states";

/** Decisions about what the user has seen. They are made again where it can be seen. */
const DECISIONS = [
  "apply",
  "review",
  "approve",
  "accept",
  "cancel",
  "discard-change",
  "remove-item",
  "edit-setup",
];

export const canEnterAgain = ({ kind, input }: PendingOperation): boolean =>
  kind === "edit" || !DECISIONS.includes(input.action);

function valuesOn(state: OperationState, { values }: OperationInput): Record<string, unknown> {
  if (state.kind === "brief")
    return {
      ...values,
      sections: withBoth(values.sections as typeof state.data.sections, state.data.sections),
    };
  if (state.kind === "trip" && "setupRevision" in values)
    return { ...values, setupRevision: state.setup?.revision };
  return values;
}

/** What the user entered, as a new request on what the service has now. */
export async function enteredAgain(
  workspaceId: string,
  request: PendingOperation,
): Promise<ZolResult<PendingOperation>> {
  const requestId = crypto.randomUUID();
  if (request.kind === "edit") {
    const { kind, input } = request;
    const reply = await oruDesktop.zol.record(workspaceId, input.reference);
    if (!reply.ok) return reply;
    const { record, modelDigest = input.modelDigest } = reply.value;
    return {
      ok: true,
      value: { kind, input: { ...input, requestId, modelDigest, revision: record.revision } },
    };
  }
  const { kind, input } = request;
  const reply = await oruDesktop.zol.operationRead(workspaceId, {
    kind: input.kind,
    reference: input.reference,
  } as OperationReadInput);
  if (!reply.ok) return reply;
  const { revision, modelDigest = input.modelDigest } = reply.value;
  const values = valuesOn(reply.value, input);
  return { ok: true, value: { kind, input: { ...input, requestId, modelDigest, revision, values } } };
}
