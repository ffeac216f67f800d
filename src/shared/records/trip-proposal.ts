import { accepts, requestId } from "@shared/util/shapes";
import * as z from "zod/mini";
import { referenceOf } from "./record-reference";
import { stateRevision } from "./zol-operations";

const tripProposalRequest = z.object({
  reference: referenceOf("trip"),
  /** Of the trip's operation state, as the user saw it. */
  revision: stateRevision,
  /** A repeated request answers the page that it made. */
  requestId,
  /** A proposal for the client, unless it is to be a pack for the travellers. */
  kind: z.optional(z.enum(["proposal", "travel-pack"])),
});

/** Asks for a page that is written from a trip's plan. */
export type TripProposalRequest = z.infer<typeof tripProposalRequest>;

export const validTripProposalRequest = accepts(tripProposalRequest);
