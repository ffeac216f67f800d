import { keptDrafts } from "@renderer/util/kept-drafts";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import { useEffect } from "react";
import * as z from "zod/mini";
import { blankTrip, isSamePlan, typedTrip } from "./trip-document";

interface NewTrip {
  /** The form can be put away without losing what was typed. */
  open: boolean;
  document: FamilyTripDocument;
  /** The last request that carried it. */
  requestId?: string;
}

const NO_TRIP: NewTrip = { open: false, document: blankTrip("") };

const newTrip = z.object({ open: z.boolean(), document: typedTrip, requestId: z.optional(z.string()) });

/** Does the form for another trip hold anything? */
export const isBegun = (document: FamilyTripDocument) => !isSamePlan(document, NO_TRIP.document);

const newTrips = keptDrafts<NewTrip>(
  (kept) => newTrip.safeParse(kept).data ?? null,
  ({ document }) => isBegun(document),
);

const newTripKey = (workspaceId: string) => JSON.stringify(["new-family-trip", workspaceId]);

/** The form for another trip of a workspace, which is kept in the same way. */
export function useNewTrip(workspaceId: string) {
  const key = newTripKey(workspaceId);
  const { draft, draftFailed } = newTrips.useDraft(key);
  const trip = draft ?? NO_TRIP;
  useEffect(() => void forgetCreatedTrip(workspaceId), [workspaceId]);
  return {
    trip,
    draftFailed,
    change: (changes: Partial<NewTrip>) =>
      newTrips.writeDraft(key, { ...(newTrips.readDraft(key) ?? NO_TRIP), ...changes }),
  };
}

/** Nobody should create the same trip twice. */
export const forgetNewTrip = (workspaceId: string) => newTrips.writeDraft(newTripKey(workspaceId), null);

/** A window that ended while its trip was being created was not told that it is there. */
async function forgetCreatedTrip(workspaceId: string): Promise<void> {
  const { zol } = oruDesktop;
  const requestId = newTrips.readDraft(newTripKey(workspaceId))?.requestId;
  if (!requestId) return;
  const pending = await zol.familyTravelPending(workspaceId);
  // While its outcome is open, the user is asked to look.
  if (!pending.ok || pending.value) return;
  const receipt = await zol.familyTravelReceipt(workspaceId, requestId);
  if (receipt.ok) forgetNewTrip(workspaceId);
}
