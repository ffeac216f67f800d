import { shownTitle } from "@shared/content/readable-title";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import { entrySeconds, type TimeEntry } from "@shared/travel/time-billing";
import { travelText } from "@shared/travel/travel-values";

/** How an entry is paid for, in the order in which the classes are shown. */
export const CLASSES = {
  needs_review: "travelTime.needsReview",
  hourly_billable: "travelTime.hourly",
  fixed_covered: "travelTime.covered",
  nonbillable: "travelTime.nonbillable",
} as const satisfies Record<string, TextKey>;

export type TimeClass = keyof typeof CLASSES;

const isClass = (text: string): text is TimeClass => Object.hasOwn(CLASSES, text);

export function classLabel(entry: TimeEntry): TextKey {
  const text = travelText(entry, "classification");
  return CLASSES[isClass(text) ? text : "needs_review"];
}

/** The time that some entries took, by class. Those of a class that nobody knows are in none. */
export function secondsByClass(entries: TimeEntry[]): Record<TimeClass, number> {
  const totals = { needs_review: 0, hourly_billable: 0, fixed_covered: 0, nonbillable: 0 };
  for (const entry of entries) {
    const text = travelText(entry, "classification") || "needs_review";
    if (isClass(text)) totals[text] += entrySeconds(entry) ?? 0;
  }
  return totals;
}

/** What is billed, or belongs to a fee, stays as it is: a correction goes beside it. */
export const isEditable = (entry: TimeEntry): boolean => entry.status === "logged" && !entry.fee_id;

export const isBillable = (entry: TimeEntry): boolean =>
  entry.status === "logged" && entry.classification === "hourly_billable";

/** What the trip is billed in; empty where nobody has said. */
export const billingCurrency = (trips: FlatRow[] = [], tripId: string): string =>
  travelText(trips.find(({ id }) => id === tripId) ?? {}, "billing_currency");

/** Hours, minutes and seconds, as in "1:02:05". */
export function durationText(seconds: number): string {
  const whole = Math.round(seconds);
  const [minutes, rest] = [Math.floor(whole / 60) % 60, whole % 60].map((part) =>
    String(part).padStart(2, "0"),
  );
  return `${Math.floor(whole / 3600)}:${minutes}:${rest}`;
}

export function entryDuration(entry: TimeEntry, t: Translate): string {
  const seconds = entrySeconds(entry);
  return seconds === null ? t("travelOps.missingInformation") : durationText(seconds);
}

/** The one timer that the user has running, on whichever trip. */
export const runningTimer = ({ actor, records }: TravelOperations): FlatRow | undefined =>
  records.time_session?.find((timer) => timer.actor === actor && timer.status === "running");

/** The user's timers that wait to be taken into the timesheet; on a trip's page only those of the trip. */
export const stoppedTimers = ({ actor, records }: TravelOperations, tripId: string): FlatRow[] =>
  (records.time_session ?? []).filter(
    (timer) =>
      timer.actor === actor && timer.status === "needs_review" && (!tripId || timer.trip_id === tripId),
  );

/** What a timer or an entry is called. Both may have the stored title of their trip. */
export const timeName = (row: object): string =>
  shownTitle(travelText(row, "title") || travelText(row, "name"), travelText(row, "trip_id"));

/** The whole seconds that a timer ran, until it was stopped or until now; none if its times can't be read. */
export function timerSeconds(timer: FlatRow, now?: number): number {
  const end = now ?? Date.parse(travelText(timer, "stopped_at"));
  const seconds = Math.floor((end - Date.parse(travelText(timer, "started_at"))) / 1000);
  return Math.max(0, seconds) || 0;
}

const USUAL_ACTIVITY = "planning";

export const activityChoices = ({ entities }: ZolModel) =>
  (entities.find(({ key }) => key === "time_entry")?.fields.activity?.options ?? []).map(
    ({ key, label }) => ({ value: key, label }),
  );

export const firstActivity = (model: ZolModel): string => activityChoices(model)[0]?.value ?? USUAL_ACTIVITY;

/** What the agency has set for new time. */
export const timeDefaults = ({ blueprint }: ZolModel) =>
  blueprint?.status === "ready" ? blueprint.effective.operationalDefaults?.time : undefined;
