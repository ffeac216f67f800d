import { shownTitle } from "@shared/content/readable-title";
import type { FlatRow } from "@shared/records/travel-operations";
import { formatMoney, moneyScale } from "@shared/util/money";

export { moneyScale };

/** More than the noise of a multiplication, so a digit too many for the currency. */
const NOISE = 1e-7;
const USUAL_SCALE = 100;

/** "1.200" is more than a thousand to most of Europe, and nobody writes three decimals where there are two. */
const MAYBE_THOUSANDS = /^[+-]?[1-9]\d{0,2}\.\d{3}$/;
const THREE_DECIMALS_SCALE = 1000;

/** Whether it may be a thousand times as much, where amounts have such steps. */
export const isUnclearAmount = (value: string, step: string): boolean =>
  Number(step) * THREE_DECIMALS_SCALE > 1 && MAYBE_THOUSANDS.test(value.trim());

/** The typed amount in the smallest unit of its currency. Fails when it can't be told exactly. */
export function toMinor(value: string, currency: string): number {
  const scale = moneyScale(currency);
  if (isUnclearAmount(value, amountStep(currency))) throw new Error("invalid");
  const exact = Number(value) * scale;
  const minor = Math.round(exact);
  // In the millions the multiplication alone is off by more than that.
  const noise = Math.max(NOISE, Math.abs(exact) * Number.EPSILON);
  if (value.trim() === "" || !Number.isSafeInteger(minor) || Math.abs(exact - minor) > noise) {
    throw new Error("invalid");
  }
  // A zero has no sign.
  return minor || 0;
}

/** What a control for amounts counts in: hundredths, or less where the currency has smaller coins. */
export function amountStep(currency: string): string {
  try {
    return String(1 / Math.max(moneyScale(currency), USUAL_SCALE));
  } catch {
    return String(1 / USUAL_SCALE);
  }
}

/** The amount as people write it. It never fails: nobody checked the currency of what is shown. */
export function fromMinor(minor: number, currency: string): number {
  try {
    return minor / moneyScale(currency);
  } catch {
    return minor / USUAL_SCALE;
  }
}

/** An amount for the eyes, whatever stands where its currency should. */
export const minorText = (minor: number, currency: string, language: string): string =>
  formatMoney(fromMinor(minor, currency), currency, language);

/** The field as text; empty when there is none. */
export function travelText(row: object, key: string): string {
  const value = (row as Record<string, unknown>)[key];
  return value === null || value === undefined ? "" : String(value);
}

export function travelNumber(row: object, key: string): number | null {
  const value = (row as Record<string, unknown>)[key];
  return typeof value === "number" ? value : null;
}

/** Of a trip's row. */
export const tripTitle = (trip: { id: string }): string => shownTitle(travelText(trip, "title"), trip.id);

const LABELS = ["name", "title", "description", "number"];

/** What to call a row; empty when nothing in it tells. */
export const rowName = (row: object): string => LABELS.map((key) => travelText(row, key)).find(Boolean) ?? "";

/** The row as these hold it; one that is gone from them stays as it was. */
export const sameRow = <Row extends { id: string }>(rows: Row[] = [], row: Row): Row =>
  rows.find(({ id }) => id === row.id) ?? row;

/** What tells clients of one name apart, the best first. */
const TELLING = ["city", "email"];

/** For rows with names of their own. A namesake also shows what no other of that name has. */
export function rowOptions(rows: { id: string }[] = []) {
  const nameOf = (row: { id: string }) => rowName(row) || row.id;
  const named = new Map<string, object[]>();
  for (const row of rows) named.set(nameOf(row), [...(named.get(nameOf(row)) ?? []), row]);
  return rows.map((row) => {
    const name = nameOf(row);
    const namesakes = named.get(name)?.filter((other) => other !== row) ?? [];
    const isOwn = (key: string) =>
      namesakes.every((other) => travelText(other, key) !== travelText(row, key));
    const telling = namesakes.length > 0 && TELLING.find((key) => travelText(row, key) && isOwn(key));
    return { value: row.id, label: telling ? `${name} · ${travelText(row, telling)}` : name };
  });
}

/** The trips to choose from, each called what its page is called. */
export const tripOptions = (trips: { id: string }[] = []) =>
  trips.map((trip) => ({ value: trip.id, label: tripTitle(trip) || rowName(trip) || trip.id }));

/** The saved cards of a client that may still be used. */
export const clientPaymentMethods = (rows: FlatRow[] = [], clientId: string): FlatRow[] =>
  rows.filter((row) => row.client_id === clientId && !row.archived);

/** The day so many days later. */
export function dayShift(date: string, days: number): string {
  const noon = new Date(`${date}T12:00:00Z`);
  noon.setUTCDate(noon.getUTCDate() + days);
  return noon.toISOString().slice(0, 10);
}
