import type { PendingOperation } from "@shared/records/pending-writes";
import type {
  OperationAction,
  OperationInput,
  OperationReadInput,
  OperationState,
} from "@shared/records/zol-operations";
import type { ZolResult } from "@shared/records/zol-result";
import { workingTripDraft } from "@shared/travel/trip-presentation";

/**
 * The operations that add something, with the value that names what they change instead, if they can do that, too. All
 * others hold the whole of what the form showed: nobody can tell what of it the user had changed, and entered again it
 * would undo what others have written since.
 */
const ADDITIONS = new Map<OperationAction, string | null>([
  ["record-payment", null],
  ["save-payment-reference", null],
  ["record-adjustment", null],
  ["reverse-payment", null],
  ["allocate-payment", null],
  ["define-obligation", null],
  ["set-budget", null],
  ["start-timer", null],
  ["save-time", "id"],
  ["save-decision", "id"],
  ["record-contract", null],
  ["log-activity", null],
  ["attach-evidence", null],
  ["add-item", "itemId"],
]);

/** An edit of a record carries only what the user has changed. */
export function canEnterAgain({ kind, input }: PendingOperation): boolean {
  if (kind === "edit") return true;
  const changed = ADDITIONS.get(input.action);
  return changed !== undefined && !(changed && input.values[changed]);
}

/** An item of the plan is sent with the reason and the dates of the whole draft, which others may have changed since. */
function valuesOn(state: OperationState, { action, values }: OperationInput): OperationInput["values"] {
  const draft = action === "add-item" && state.kind === "trip" && workingTripDraft(state.data.orders);
  if (!draft) return values;
  const { reason, workStart, workEnd } = draft;
  return { ...values, reason, workStart: workStart ?? "", workEnd: workEnd ?? "" };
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
