/*
 * Builds the specs for starting a timer, stopping one and saving time. The builders take the same
 * TimeForms and return the fields, the values to start from and, for saved time, a function that
 * turns the typed texts into what is sent. A stopped timer is handed to enterTime, which also
 * serves new entries, edits and corrections. Nothing is sent from here; the specs only describe
 * it.
 */
import { localDate } from "@renderer/util/local-date";
import { readableTitle, shownTitle } from "@shared/content/readable-title";
import type { FlatRow } from "@shared/records/travel-operations";
import { entrySeconds, type TimeEntry } from "@shared/travel/time-billing";
import {
  amountStep,
  fromMinor,
  rowName,
  sameRow,
  toMinor,
  travelNumber,
  travelText,
  tripOptions,
} from "@shared/travel/travel-values";
import type {
  TravelFormValues,
  TravelOperationField,
  TravelOperationSpec,
} from "../forms/travel-operation-spec";
import { currencyField, dateField, type MoneyForms, reasonField, usualCurrency } from "../money/money-forms";
import {
  activityChoices,
  billingCurrency,
  CLASSES,
  firstActivity,
  isEditable,
  timeDefaults,
  timeName,
  timerSeconds,
} from "./time-entries";

/** What the forms of the timesheet offer and start from. */
export interface TimeForms extends Pick<MoneyForms, "t" | "records" | "model"> {
  /** Empty for the whole workspace. */
  tripId: string;
  /** The day that is shown. */
  day: string;
}

const tripField = ({ t, records }: TimeForms): TravelOperationField => ({
  key: "trip_id",
  label: t("travelOps.trip"),
  type: "select",
  required: true,
  options: tripOptions(records.trip),
});

const activityField = ({ t, model }: TimeForms): TravelOperationField => ({
  key: "activity",
  label: t("travelTime.activity"),
  type: "select",
  required: true,
  options: activityChoices(model),
});

/**
 * The agency's default activity goes before the first one of the model. Without a trip's page the
 * trip starts empty, and as it is required the user has to pick one.
 */
export const startTimer = (forms: TimeForms): TravelOperationSpec => ({
  action: "start-timer",
  title: forms.t("travelTime.startTimer"),
  fields: [tripField(forms), activityField(forms)],
  initial: {
    trip_id: forms.tripId,
    activity: timeDefaults(forms.model)?.activity ?? firstActivity(forms.model),
  },
});

/**
 * Asks nothing, as the timer's id goes along in extra. Its length is looked at later, when
 * enterTime gets the stopped timer.
 */
export const stopTimer = ({ t }: TimeForms, timer: FlatRow): TravelOperationSpec => ({
  action: "stop-timer",
  title: t("travelTime.stopTimer"),
  hint: t("travelTime.reviewAfterStop"),
  fields: [],
  extra: { timer_id: timer.id },
});

/**
 * One second is 0.0167 minutes, which two decimals show as 0.02, so even the shortest timer
 * reaches this minimum.
 */
const SHORTEST_MINUTES = 0.02;
const DAY_MINUTES = 24 * 60;

const rateField = (key: string, label: string, hint?: string): TravelOperationField => ({
  key,
  label,
  hint,
  type: "number",
  min: 0,
  step: ({ currency = "" }) => amountStep(currency),
});

/** What it begins with: nothing, an entry to change or to correct, or a stopped timer. */
interface TimeSource {
  /**
   * Give one of the two at most: with both, the texts would start from the entry but the length
   * from the timer.
   */
  entry?: TimeEntry;
  timer?: FlatRow;
}

/**
 * An unreadable stop time gives undefined instead of an invalid date, so that the form falls back
 * to the day shown.
 */
function stoppedOn(timer: FlatRow): string | undefined {
  const stopped = new Date(travelText(timer, "stopped_at"));
  return Number.isNaN(stopped.getTime()) ? undefined : localDate(stopped);
}

/** Puts time into the timesheet, or changes it there. */
export function enterTime(forms: TimeForms, from: TimeSource = {}): TravelOperationSpec {
  const { t, records, model, tripId, day } = forms;
  const entry = from.entry && sameRow(records.time_entry, from.entry);
  const timer = from.timer && sameRow(records.time_session, from.timer);
  // Set only for an entry that may no longer be changed. It switches the form to a correction: a
  // reason is asked for, the class starts as nonbillable, and build sends a new entry that points
  // to this one.
  const corrected = entry && !isEditable(entry) ? entry : undefined;
  const source = entry ?? timer ?? {};
  const tripOf = (id: string) => records.trip?.find((trip) => trip.id === id) ?? {};
  const currencyOf = (id = "") => billingCurrency(records.trip, id) || usualCurrency({ model });
  const currency = travelText(source, "currency") || currencyOf(travelText(source, "trip_id") || tripId);
  // A timer counts for at least one second, because 0 would leave the minutes blank. An entry
  // without a readable duration does leave them blank.
  const seconds = timer ? Math.max(1, timerSeconds(timer)) : entry && entrySeconds(entry);
  const tripName = (id = "") =>
    timer?.trip_id === id ? timeName(timer) : shownTitle(rowName(tripOf(id)), id);
  // A timer is called like its trip, and so is its time until another name is typed.
  const isCalledLikeTrip = ({ title, trip_id }: TravelFormValues) =>
    (entry ?? timer) !== undefined && timeName({ title, trip_id }) === tripName(trip_id);
  // Hours typed into the week are called like their activity.
  const isCalledLikeActivity = ({ title, activity }: TravelFormValues) =>
    entry !== undefined && title === activity;
  // A missing amount becomes an empty text and a zero becomes "0", so build can tell the two
  // apart.
  const rate = (key: string) => {
    const minor = travelNumber(source, key);
    return minor === null ? "" : String(fromMinor(minor, currency));
  };

  return {
    action: "save-time",
    title: t(timer ? "travelTime.reviewElapsed" : entry ? "travelTime.editEntry" : "travelTime.enterTime"),
    hint: t("travelTime.rawDurationHint"),
    fields: [
      ...(corrected ? [{ ...reasonField(forms), key: "correction_reason" }] : []),
      {
        key: "title",
        label: t("travelOps.description"),
        required: true,
        isMadeUp: (values) => isCalledLikeTrip(values) || isCalledLikeActivity(values),
      },
      {
        ...tripField(forms),
        // Here trip_id is still the trip before the change and id the new one. Moving from a trip
        // billed in EUR to one in USD turns the currency to USD while rate and cost are empty;
        // with a rate of 80 typed, EUR stays. An existing entry keeps its currency in either case.
        brings: (id, { trip_id = "", title = "", currency, rate, cost }) => ({
          ...(isCalledLikeTrip({ title, trip_id }) && { title: tripName(id) }),
          // An amount that was typed stays in the currency that it was typed in.
          ...(!entry && !rate && !cost && currency === currencyOf(trip_id) && { currency: currencyOf(id) }),
        }),
      },
      dateField(forms),
      {
        key: "minutes",
        label: t("travelTime.minutes"),
        type: "number",
        unit: "minutes",
        required: true,
        min: SHORTEST_MINUTES,
        max: DAY_MINUTES,
        step: "0.01",
      },
      {
        ...activityField(forms),
        brings: (chosen, values) => (isCalledLikeActivity(values) ? { title: chosen } : null),
      },
      {
        key: "classification",
        label: t("travelTime.classification"),
        type: "select",
        required: true,
        options: Object.entries(CLASSES).map(([value, label]) => ({ value, label: t(label) })),
      },
      currencyField(forms),
      rateField("rate", t("travelTime.hourlyRate")),
      rateField("cost", t("travelTime.internalCost"), t("travelTime.missingCostHint")),
      { key: "notes", label: t("travelTime.notes"), type: "textarea" },
    ],
    initial: {
      // Days in a text that was saved stay as they are.
      title: entry
        ? readableTitle(travelText(entry, "title"), travelText(entry, "trip_id"))
        : timeName(source),
      trip_id: travelText(source, "trip_id") || tripId,
      date: travelText(source, "date") || (timer && stoppedOn(timer)) || day,
      // As exact as the field takes it, and a second is more than that.
      minutes: seconds ? String(Number((seconds / 60).toFixed(2))) : "",
      activity: travelText(source, "activity") || firstActivity(model),
      classification: corrected ? "nonbillable" : travelText(source, "classification") || "needs_review",
      currency,
      rate: rate("rate_minor"),
      cost: rate("internal_rate_minor"),
      notes: travelText(source, "notes"),
    },
    // Rounding brings back the whole seconds that two decimals of a minute lose: 3725 seconds show
    // as 62.08 minutes, which make 3724.8 and so 3725 again. An empty rate or cost is sent as
    // null, not as 0. An edit carries its own id, a correction only the id of the entry it
    // corrects, and new time neither.
    build: ({ minutes, rate = "", cost = "", correction_reason, notes = "", ...values }) => ({
      ...values,
      duration_seconds: Math.round(Number(minutes) * 60),
      rate_minor: rate ? toMinor(rate, values.currency ?? "") : null,
      internal_rate_minor: cost ? toMinor(cost, values.currency ?? "") : null,
      notes,
      ...(corrected ? { correction_of: corrected.id, correction_reason } : entry && { id: entry.id }),
      ...(timer && { timer_id: timer.id }),
    }),
  };
}
