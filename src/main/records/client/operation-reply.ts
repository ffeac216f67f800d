import type { OperationReply } from "@shared/records/record-replies";
import { type OperationReadInput, validOperationState } from "@shared/records/zol-operations";
import { canonicalChange } from "@shared/util/canonical";
import { jsonLength } from "@shared/util/shapes";
import type { ZolReply } from "./zol-client";

const MAX_STATE_LENGTH = 2_000_000;
/** Every hour that an agency has ever worked is in it. */
const MAX_TRAVEL_LENGTH = 25_000_000;

/** Whether the answer is the state that was asked for, of the same record. */
export function isOperationReply(
  reply: ZolReply,
  { kind, reference }: OperationReadInput,
): reply is ZolReply & OperationReply {
  return (
    reply.kind === kind &&
    canonicalChange(reply.reference) === canonicalChange(reference) &&
    jsonLength(reply) <= (kind === "travel-operations" ? MAX_TRAVEL_LENGTH : MAX_STATE_LENGTH) &&
    validOperationState(reply)
  );
}
