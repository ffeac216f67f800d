/*
 * Puts a trip into words: where and when it goes, how far its plan has come, and what changed in
 * it elsewhere. The translate function is handed in, so these are plain functions that work
 * outside of components too.
 */
import { changedNames } from "@renderer/records/operations/changed-names";
import { changedTexts, type FieldTexts } from "@renderer/records/operations/use-basis";
import type { Translate } from "@shared/i18n/translate";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import { canonicalChange } from "@shared/util/canonical";
import type { WorkingCopy } from "./working-copies";

type Journey = Partial<Pick<FamilyTripDocument, "destination" | "startDate" | "endDate">>;

/** "Lake Mondsee · 2027-06-12 — 2027-06-19" */
export function journeyLine({ destination, startDate, endDate }: Journey, t: Translate): string {
  // One date alone isn't shown: a start of 2027-06-12 without an end still reads as dates to be
  // decided.
  const dates = startDate && endDate ? `${startDate} — ${endDate}` : t("familyTravel.datesTbd");
  return `${destination || t("familyTravel.destinationTbd")} · ${dates}`;
}

interface PlanState {
  hasDraft?: boolean;
  acceptedVersion?: number | null;
}

/** How far the plan of a trip has come. */
export function planStateLabel({ hasDraft, acceptedVersion }: PlanState, t: Translate): string {
  // A draft goes before an accepted version, so a trip that has both is labelled as a working
  // draft.
  if (hasDraft) return t("familyTravel.workingDraft");
  return acceptedVersion
    ? t("familyTravel.acceptedVersion", { version: acceptedVersion })
    : t("familyTravel.planningRecord");
}

/**
 * The translated labels are the keys, so two fields with the same label would become one.
 */
const fieldTexts = (plan: FamilyTripDocument, t: Translate): FieldTexts => ({
  [t("familyTravel.tripName")]: plan.title,
  [t("familyTravel.destination")]: plan.destination ?? "",
  [t("familyTravel.startDate")]: plan.startDate ?? "",
  [t("familyTravel.endDate")]: plan.endDate ?? "",
  [t("familyTravel.status")]: plan.status,
});

/** What somebody else has changed in the plan that the user is editing, and what its fields say now. */
export function planChanges(
  { base, document }: WorkingCopy,
  now: FamilyTripDocument,
  t: Translate,
): string[] {
  // Compares what the edits began from with what is saved now. The user's own changes to the
  // travelers play no part.
  const isSamePeople = canonicalChange(base.travelers) === canonicalChange(now.travelers);
  return [
    ...changedTexts(fieldTexts(base, t), fieldTexts(now, t), fieldTexts(document, t)),
    ...(isSamePeople ? [] : [t("familyTravel.people")]),
    ...changedNames(base.days, now.days),
  ];
}
