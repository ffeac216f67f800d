import { keptDrafts } from "@renderer/util/kept-drafts";
import { withNewer } from "@renderer/util/with-newer";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import type { FamilyTripDetail } from "@shared/records/family-trip-replies";
import { useEffect } from "react";
import * as z from "zod/mini";
import { blankTrip, isSamePlan, typedTrip } from "./trip-document";

/** A trip's plan as the user is editing it. */
export interface WorkingCopy {
  /** The revision of the trip that the edits began from, and what it said. */
  revision: number;
  base: FamilyTripDocument;
  document: FamilyTripDocument;
}

export const isEdited = ({ base, document }: WorkingCopy) => !isSamePlan(base, document);

const workingCopy = z.object({ revision: z.number(), base: typedTrip, document: typedTrip });

const copies = keptDrafts<WorkingCopy>((kept) => workingCopy.safeParse(kept).data ?? null, isEdited);

/** The newest plan that the service has of a trip. */
export const savedPlan = ({ trip, draft, activePlan }: FamilyTripDetail): FamilyTripDocument =>
  draft ?? activePlan ?? blankTrip(trip.title ?? "");

function savedCopy(detail: FamilyTripDetail): WorkingCopy {
  const base = savedPlan(detail);
  return { revision: detail.trip.revision ?? 0, base, document: base };
}

/** What to show of a trip: the user's edits, or else the newest that is known. */
export function currentCopy(held: WorkingCopy | null | undefined, detail: FamilyTripDetail): WorkingCopy {
  const saved = savedCopy(detail);
  // A save whose reply was lost may have got through all the same.
  if (!held || isSamePlan(held.document, saved.base)) return saved;
  // After a save, the trip may not have been read again yet.
  return isEdited(held) || held.revision > saved.revision ? held : saved;
}

/** The user's edits on what somebody else has saved since they began. */
export function withNewerPlan({ base, document }: WorkingCopy, detail: FamilyTripDetail): WorkingCopy {
  const saved = savedCopy(detail);
  return { ...saved, document: withNewer(base, document, saved.base, ["id", "personId", "day"]) };
}

export function useWorkingCopy(workspaceId: string, reference: ZolReference, detail: FamilyTripDetail) {
  const key = JSON.stringify(["family-trip", workspaceId, zolIdentity(reference)]);
  const { draft, draftFailed } = copies.useDraft(key);
  // Otherwise somebody else's next change would make old edits of them again.
  const isSaved = draft !== null && isSamePlan(draft.document, savedPlan(detail));
  useEffect(() => {
    if (isSaved) copies.writeDraft(key, null);
  }, [isSaved, key]);

  /** The newest state, which may have come after the caller was drawn. */
  const newest = () => currentCopy(copies.readDraft(key), detail);
  return {
    copy: currentCopy(draft, detail),
    draftFailed,
    edit(change: (document: FamilyTripDocument) => FamilyTripDocument) {
      const copy = newest();
      copies.writeDraft(key, { ...copy, document: change(copy.document) });
    },
    /** The service has this plan now. What was typed since goes on from there. */
    settle: (revision: number, base: FamilyTripDocument) =>
      copies.writeDraft(key, { revision, base, document: newest().document }),
    goOn: (latest: FamilyTripDetail) => copies.writeDraft(key, withNewerPlan(newest(), latest)),
    discard: () => copies.writeDraft(key, null),
  };
}

export type WorkingPlan = ReturnType<typeof useWorkingCopy>;
