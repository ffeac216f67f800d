import { NO_VALUE } from "@renderer/records/display-value";
import { changedNames } from "@renderer/records/operations/changed-names";
import type { Translate } from "@shared/i18n/translate";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import { canonicalChange } from "@shared/util/canonical";

type Journey = Partial<Pick<FamilyTripDocument, "destination" | "startDate" | "endDate">>;

/** "Lake Mondsee · 2027-06-12 — 2027-06-19" */
export function journeyLine({ destination, startDate, endDate }: Journey, t: Translate): string {
  const dates = startDate && endDate ? `${startDate} — ${endDate}` : t("familyTravel.datesTbd");
  return `${destination || t("familyTravel.destinationTbd")} · ${dates}`;
}

interface PlanState {
  hasDraft?: boolean;
  acceptedVersion?: number | null;
}

/** How far the plan of a trip has come. */
export function planStateLabel({ hasDraft, acceptedVersion }: PlanState, t: Translate): string {
  if (hasDraft) return t("familyTravel.workingDraft");
  return acceptedVersion
    ? t("familyTravel.acceptedVersion", { version: acceptedVersion })
    : t("familyTravel.planningRecord");
}

const FIELD_LABELS = {
  title: "familyTravel.tripName",
  destination: "familyTravel.destination",
  startDate: "familyTravel.startDate",
  endDate: "familyTravel.endDate",
  status: "familyTravel.status",
} as const;

type PlanField = keyof typeof FIELD_LABELS;

/** What somebody else has changed in a plan, and what the fields say now. */
export function planChanges(before: FamilyTripDocument, now: FamilyTripDocument, t: Translate): string[] {
  const fields = (Object.keys(FIELD_LABELS) as PlanField[]).filter((field) => before[field] !== now[field]);
  const isSamePeople = canonicalChange(before.travelers) === canonicalChange(now.travelers);
  return [
    ...fields.map((field) => `${t(FIELD_LABELS[field])}: ${now[field] || NO_VALUE}`),
    ...(isSamePeople ? [] : [t("familyTravel.people")]),
    ...changedNames(before.days, now.days),
  ];
}
