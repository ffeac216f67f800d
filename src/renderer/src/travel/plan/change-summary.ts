/*
 * Builds the one-line text for a plan change from the label of its operation and its times.
 */
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { PlanChange, TripTiming } from "@shared/records/trip-operation-state";

const OPERATIONS: Record<NonNullable<PlanChange["operation"]>, TextKey> = {
  add: "tripOps.addedItem",
  remove: "tripOps.removedItem",
  amend: "tripOps.changedItem",
};

/** What a change does, and from when to when, such as "Change · 2027-06-12 09:00 → 2027-06-13 10:00". */
export function changeSummary({ operation = "amend", before, after }: PlanChange, t: Translate): string {
  const when = ({ date, time }: TripTiming, missing: TextKey) =>
    [date || t(missing), time].filter(Boolean).join(" ");
  // A side that is absent is dropped along with the arrow, while a side without a date shows its
  // fallback text.
  const times = [before && when(before, "tripOps.unknown"), after && when(after, "tripOps.notScheduled")];
  return `${t(OPERATIONS[operation])} · ${times.filter(Boolean).join(" → ")}`;
}
