/*
 * Sends a write request to the function for its kind and returns that function's envelope. Errors
 * pass through to the caller.
 */
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { createGroup } from "./groups";
import type { WritableIndex } from "./index-writing";
import { reviewLink } from "./link-reviews";
import { createAction } from "./owner-actions";
import { acceptPersonCandidate, rejectPersonCandidate } from "./people";
import { setItemState } from "./work-state";
import type { WriteRequest, WrittenKind } from "./written-kinds";

/**
 * Ties each kind to a function that takes exactly its request; a kind without an entry doesn't
 * compile.
 */
type Operations = {
  [Kind in WrittenKind]: (index: WritableIndex, input: IndexRequest<Kind>) => CommsEnvelope;
};

const OPERATIONS: Operations = {
  itemState: setItemState,
  actionCreate: createAction,
  reviewLink,
  groupCreate: createGroup,
  personCandidateReject: rejectPersonCandidate,
  personCandidateAccept: acceptPersonCandidate,
};

export function write(index: WritableIndex, input: WriteRequest): CommsEnvelope {
  // The cast is needed because TypeScript can't see that the function found belongs to this very
  // input.
  const run = OPERATIONS[input.kind] as (index: WritableIndex, input: WriteRequest) => CommsEnvelope;
  return run(index, input);
}
