import type { Translate } from "@shared/i18n/translate";
import type { FamilyTripDocument } from "@shared/records/family-travel";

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
