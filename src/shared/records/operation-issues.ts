/*
 * Finds what is missing or wrong in the rows of one step of creating a trip and answers with codes
 * instead of messages. `operationIssues` looks for repeated keys first and then hands the rows to
 * the rules of their handler. Those rules also read the values of the trip and the keys of its
 * legs, because a leg has to fit the trip's dates, and people and ideas may point to legs. An
 * empty list means that no fault was found.
 */
import { isClockTime, isLikelyDay } from "@shared/util/calendar-day";
import {
  type FeeRow,
  type ItineraryRow,
  moneyCents,
  type OperationRow,
  type PersonRow,
  type RouteLegRow,
  rowsFor,
  type TripHandler,
} from "./trip-creation";
import type { CreateFlowInput } from "./zol-create-flow";

export type OperationIssue =
  "duplicate" | "destination" | "dates" | "rate" | "fee" | "installments" | "person" | "assignment" | "idea";

type TripValues = CreateFlowInput["values"];

/**
 * The number 0 counts as given, so a rate of 0 is judged and not passed over as blank.
 */
const isGiven = (value: unknown) => value !== undefined && value !== null && value !== "";
const isBlank = (text: string) => text.trim() === "";
/**
 * An amount that `moneyCents` has no result for counts as 0 and so is no charge, like zero itself
 * and anything below.
 */
const isCharge = (amount: unknown) => (moneyCents(amount) ?? 0) > 0;

/**
 * One "@" with something before it, no white space, and a dot inside the host. Cutting off the
 * first and last character keeps a dot at the edge from counting: "a.b" leaves "." and passes,
 * ".com" leaves "co" and fails.
 */
export function isEmailAddress(text: string): boolean {
  const [user, host, ...more] = text.split("@");
  return !/\s/.test(text) && Boolean(user) && more.length === 0 && Boolean(host?.slice(1, -1).includes("."));
}

/** Both may be missing; what is given is a day, and the end doesn't come first. */
const isDateRange = ({ start, end }: { start: string; end: string }) =>
  [start, end].every((day) => !day || isLikelyDay(day)) && !(start && end && end < start);

/**
 * Compares days as text, which works while they are written year first with fixed width. A blank
 * day is never outside, and a missing trip date sets no bound on its side. For a trip from the 1st
 * to the 10th, a leg that ends on the 11th is outside.
 */
export function isOutsideTrip({ start, end }: { start: string; end: string }, trip: TripValues): boolean {
  const first = String(trip.start_date ?? "");
  const last = String(trip.end_date ?? "");
  return [start, end].some((day) => day && ((first && day < first) || (last && day > last)));
}

function routeIssues(rows: RouteLegRow[], trip: TripValues): OperationIssue[] {
  const { start_date: start, end_date: end } = trip;
  // A start alone is fine, and so are no dates; an end needs a start that is there and not later.
  const isDated = !end || (start !== undefined && start !== null && String(end) >= String(start));
  const faulty = rows.filter((leg) => !leg.destinationId || !isDateRange(leg) || isOutsideTrip(leg, trip));
  // No legs at all give one "destination"; otherwise each faulty leg gives one, so two bad legs of
  // three give two.
  return [
    ...(isDated ? [] : ["dates" as const]),
    ...(rows.length === 0 ? ["destination" as const] : faulty.map(() => "destination" as const)),
  ];
}

function feeIssues(fee: FeeRow, trip: TripValues): OperationIssue[] {
  // A fee can bring two codes, this one for its description or kind and one more for its money.
  const issues: OperationIssue[] = isBlank(fee.description) || !fee.kind ? ["fee"] : [];
  const { basis, amount, installments, estimatedHours: hours } = fee;
  if (basis === "hourly") {
    // The estimate may be left blank, but given hours must be a finite number above 0, so "0" and
    // "ten" both fail.
    const isEstimate = !hours || (Number.isFinite(Number(hours)) && Number(hours) > 0);
    const rate = fee.useDefault ? trip.hourly_rate : fee.rate;
    return isCharge(rate) && isEstimate && installments.length === 0 ? issues : [...issues, "rate"];
  }
  const isScheduled = installments.every(
    (each) => !isBlank(each.label) && isLikelyDay(each.due) && isCharge(each.amount),
  );
  // Added up in cents, so that fractions can't spoil the comparison. For a fee of 100,000 cents,
  // 30,000 and 70,000 pass, while 30,000 and 60,000 give "installments".
  const planned = installments.reduce((sum, each) => sum + (moneyCents(each.amount) ?? 0), 0);
  // The sum also tells a fee without installments.
  return isCharge(amount) && isScheduled && planned === moneyCents(amount)
    ? issues
    : [...issues, "installments"];
}

/**
 * Goes through the people in order and remembers whom it has seen: the second row with the same
 * `existingId` is faulty, the first isn't. A null `existingId` stands for a new person, who needs
 * a name; an empty one fails.
 */
function peopleIssues(people: PersonRow[], trip: TripValues, legs: Set<string>): OperationIssue[] {
  const linked = new Set<string>();
  return people.flatMap((person) => {
    const { existingId, name, email, scope } = person;
    const isNamed = existingId === null ? !isBlank(name) : existingId !== "" && !linked.has(existingId);
    if (existingId) linked.add(existingId);
    const isComplete = isNamed && (!email || isEmailAddress(email)) && isDateRange(person);
    // Scope "all" passes whatever legs are listed. Any other scope needs at least one leg, and a
    // leg that is no longer in the route makes the assignment faulty.
    const isAssigned =
      scope === "all" || (person.legs.length > 0 && person.legs.every((leg) => legs.has(leg)));
    const isOfClient = !person.addToClient || (person.clientId !== "" && person.clientId === trip.client_id);
    return [
      ...(isComplete ? [] : ["person" as const]),
      ...(isAssigned && isOfClient ? [] : ["assignment" as const]),
    ];
  });
}

const isIdea = ({ name, kind, leg, date, time }: ItineraryRow, legs: Set<string>) =>
  !isBlank(name) &&
  kind !== "" &&
  (!leg || legs.has(leg)) &&
  (!date || isLikelyDay(date)) &&
  (!time || isClockTime(time));

/** What is still missing or wrong in the rows of one step; a code for each fault. */
export function operationIssues(
  handler: TripHandler,
  rows: OperationRow[] | undefined,
  { values: trip }: Pick<CreateFlowInput, "values">,
  legs: RouteLegRow[],
): OperationIssue[] {
  // A set drops repeated keys, so fewer keys than rows means a repetition. It gives one
  // "duplicate" however many there are; missing rows give none.
  const keys = new Set(rows?.map(({ key }) => key));
  const legKeys = new Set(legs.map(({ key }) => key));
  const issues: OperationIssue[] = keys.size < (rows?.length ?? 0) ? ["duplicate"] : [];
  switch (handler) {
    case "trip-route":
      return [...issues, ...routeIssues(rowsFor(handler, rows), trip)];
    case "trip-fees":
      // Judges the trip's own rate once, even if no fee uses it. An hourly fee with `useDefault`
      // reports "rate" again for itself.
      if (isGiven(trip.hourly_rate) && !isCharge(trip.hourly_rate)) issues.push("rate");
      return [...issues, ...rowsFor(handler, rows).flatMap((fee) => feeIssues(fee, trip))];
    case "trip-people":
      return [...issues, ...peopleIssues(rowsFor(handler, rows), trip, legKeys)];
    case "trip-itinerary": {
      const faulty = rowsFor(handler, rows).filter((idea) => !isIdea(idea, legKeys));
      return [...issues, ...faulty.map(() => "idea" as const)];
    }
  }
}
