import type { IndexRequest } from "@shared/comms/comms-request";

/** The requests that the index reader can answer in the comms tool's place. */
export const TS_PORTED_KINDS = [
  "status",
  "connections",
  "groups",
  "reviews",
  "attention",
  "focus",
  "person",
  "context",
  "memoShow",
  "showDocument",
  "peopleCandidates",
  "callShow",
  "conversations",
  "conversationPage",
  "search",
  "explain",
] as const;

export type PortedKind = (typeof TS_PORTED_KINDS)[number];
export type PortedRequest = IndexRequest<PortedKind>;
