import { keptDrafts } from "@renderer/util/kept-drafts";
import { withNewer } from "@renderer/util/with-newer";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { FamilyTravelReceipt, FamilyTripDocument } from "@shared/records/family-travel";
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
  /** The plan as it was last sent, whose answer may have been lost. */
  sent?: FamilyTripDocument;
  /** The plan was accepted at this revision, which the trip as it was read may not tell yet. */
  accepted?: boolean;
}

export const isEdited = ({ base, document }: WorkingCopy) => !isSamePlan(base, document);

const workingCopy = z.object({
  revision: z.number(),
  base: typedTrip,
  document: typedTrip,
  sent: z.optional(typedTrip),
});

const copies = keptDrafts<WorkingCopy>((kept) => workingCopy.safeParse(kept).data ?? null, isEdited);

/** How the keys of all edits in a workspace begin. */
const copiesOf = (workspaceId: string) => JSON.stringify(["family-trip", workspaceId]).replace(/]$/, ",");

const copyKey = (workspaceId: string, reference: ZolReference) =>
  `${copiesOf(workspaceId)}${JSON.stringify(zolIdentity(reference))}]`;

/** The newest plan that the service has of a trip. */
export const savedPlan = ({ trip, draft, activePlan }: FamilyTripDetail): FamilyTripDocument =>
  draft ?? activePlan ?? blankTrip(trip.title ?? "");

function savedCopy(detail: FamilyTripDetail): WorkingCopy {
  const base = savedPlan(detail);
  return { revision: detail.trip.revision ?? 0, base, document: base };
}

/** The trip as it was read says the same, and isn't what stood there before the last save. */
const isSaved = ({ revision, document }: WorkingCopy, saved: WorkingCopy) =>
  revision <= saved.revision && isSamePlan(document, saved.base);

/** What to show of a trip: the user's edits, or else the newest that is known. */
export function currentCopy(held: WorkingCopy | null | undefined, detail: FamilyTripDetail): WorkingCopy {
  const saved = savedCopy(detail);
  // A save whose reply was lost may have got through all the same.
  if (!held || isSaved(held, saved)) return saved;
  // After a save, the trip may not have been read again yet.
  return isEdited(held) || held.revision > saved.revision ? held : saved;
}

/** The user's edits on what somebody else has saved since they began. */
export function withNewerPlan({ base, document }: WorkingCopy, detail: FamilyTripDetail): WorkingCopy {
  const saved = savedCopy(detail);
  return { ...saved, document: withNewer(base, document, saved.base, { idKeys: ["id", "personId", "day"] }) };
}

/** The service has the plan that was last sent. What was typed since goes on from there. */
export function settlePlan(workspaceId: string, { reference, revision }: FamilyTravelReceipt): void {
  const key = copyKey(workspaceId, reference);
  const copy = copies.readDraft(key);
  if (copy?.sent) copies.writeDraft(key, { revision, base: copy.sent, document: copy.document });
}

/** Who is typed for a trip, and not added yet. */
const names = keptDrafts<string>(
  (kept) => (typeof kept === "string" ? kept : null),
  (name) => name.trim() !== "",
);

export function useWorkingCopy(workspaceId: string, reference: ZolReference, detail: FamilyTripDetail) {
  const key = copyKey(workspaceId, reference);
  const { draft, draftFailed } = copies.useDraft(key);
  const nameKey = JSON.stringify(["new-family-trip-person", workspaceId, zolIdentity(reference)]);
  const { draft: newName, draftFailed: nameFailed } = names.useDraft(nameKey);
  const setNewName = (name: string) => names.writeDraft(nameKey, name);
  // Otherwise somebody else's next change would make old edits of them again.
  const isDone = draft !== null && isSaved(draft, savedCopy(detail));
  useEffect(() => {
    if (isDone) copies.writeDraft(key, null);
  }, [isDone, key]);

  /** The newest state, which may have come after the caller was drawn. */
  const newest = () => currentCopy(copies.readDraft(key), detail);
  return {
    copy: currentCopy(draft, detail),
    draftFailed: draftFailed || nameFailed,
    newName: newName ?? "",
    setNewName,
    /** The name was added. Another one may have been typed meanwhile. */
    settleName(name: string) {
      if (names.readDraft(nameKey) === name) setNewName("");
    },
    edit(change: (document: FamilyTripDocument) => FamilyTripDocument) {
      const copy = newest();
      copies.writeDraft(key, { ...copy, document: change(copy.document) });
    },
    noteSent: (sent: FamilyTripDocument) => copies.writeDraft(key, { ...newest(), sent }),
    noteAccepted: ({ revision }: FamilyTravelReceipt) =>
      copies.writeDraft(key, { ...newest(), revision, accepted: true }),
    goOn: (latest: FamilyTripDetail) => copies.writeDraft(key, withNewerPlan(newest(), latest)),
    /** Back to what was saved last, which the trip as it was read may not tell yet. */
    discard() {
      copies.writeDraft(key, { ...newest(), document: newest().base });
      setNewName("");
    },
  };
}

/** Edits of trips that are none of these: somebody else may have archived or deleted them meanwhile. */
export function useLostPlans(workspaceId: string, trips: ZolReference[]) {
  const known = trips.map((trip) => copyKey(workspaceId, trip));
  return copies
    .useDrafts(copiesOf(workspaceId))
    .filter(([key, copy]) => isEdited(copy) && !known.includes(key))
    .map(([key, { document }]) => ({ key, document, forget: () => copies.writeDraft(key, null) }));
}

export type WorkingPlan = ReturnType<typeof useWorkingCopy>;
