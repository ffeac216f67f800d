import type { IndexRequest } from "@shared/comms/comms-request";

/** The requests that the writer can carry out in the comms tool's place. */
export const WRITTEN_KINDS = [
  "itemState",
  "actionCreate",
  "reviewLink",
  "groupCreate",
  "personCandidateReject",
  "personCandidateAccept",
] as const;

export type WrittenKind = (typeof WRITTEN_KINDS)[number];
export type WriteRequest = IndexRequest<WrittenKind>;
