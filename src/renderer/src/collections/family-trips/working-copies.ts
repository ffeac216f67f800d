import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import type { FamilyTripDetail } from "@shared/records/family-trip-replies";
import { canonicalChange } from "@shared/util/canonical";
import { create } from "zustand";
import { blankTrip } from "./trip-document";

/** A trip's plan as the user is editing it. */
export interface WorkingCopy {
  /** The revision of the trip that the edits began from, and what it said. */
  revision: number;
  base: FamilyTripDocument;
  document: FamilyTripDocument;
}

/** They outlive the view of their trip, which goes whenever its read fails or the connection changes. */
const useCopies = create<Record<string, WorkingCopy>>(() => ({}));

const isSame = (one: FamilyTripDocument, other: FamilyTripDocument) =>
  canonicalChange(one) === canonicalChange(other);

export const isEdited = ({ base, document }: WorkingCopy) => !isSame(base, document);

/** What to show of a trip: the user's edits, or else the newest that is known. */
export function currentCopy(held: WorkingCopy | undefined, { trip, draft, activePlan }: FamilyTripDetail) {
  const base = draft ?? activePlan ?? blankTrip(trip.title ?? "");
  const saved: WorkingCopy = { revision: trip.revision ?? 0, base, document: base };
  // A save whose reply was lost may have got through all the same.
  if (!held || isSame(held.document, base)) return saved;
  // After a save, the trip may not have been read again yet.
  return isEdited(held) || held.revision > saved.revision ? held : saved;
}

export function useWorkingCopy(workspaceId: string, reference: ZolReference, detail: FamilyTripDetail) {
  const key = JSON.stringify([workspaceId, zolIdentity(reference)]);
  const copy = currentCopy(
    useCopies((copies) => copies[key]),
    detail,
  );
  const hold = (next: WorkingCopy) => useCopies.setState({ [key]: next });
  return {
    copy,
    /** Takes the newest state, which may have come after the caller was drawn. */
    edit(change: (document: FamilyTripDocument) => FamilyTripDocument) {
      const newest = currentCopy(useCopies.getState()[key], detail);
      hold({ ...newest, document: change(newest.document) });
    },
    /** The service has these edits now. */
    settle: (revision: number) => hold({ revision, base: copy.document, document: copy.document }),
    discard: () => useCopies.setState(({ [key]: _, ...others }) => others, true),
  };
}

interface NewTrip {
  /** The form can be put away without losing what was typed. */
  open: boolean;
  document: FamilyTripDocument;
}

const NO_TRIP: NewTrip = { open: false, document: blankTrip("") };

const useNewTrips = create<Record<string, NewTrip>>(() => ({}));

/** The form for another trip of a workspace, which is kept in the same way. */
export function useNewTrip(workspaceId: string) {
  const trip = useNewTrips((trips) => trips[workspaceId]) ?? NO_TRIP;
  return {
    ...trip,
    change: (changes: Partial<NewTrip>) => useNewTrips.setState({ [workspaceId]: { ...trip, ...changes } }),
  };
}

/** Nobody should create the same trip twice. */
export const forgetNewTrip = (workspaceId: string) => useNewTrips.setState({ [workspaceId]: NO_TRIP });
