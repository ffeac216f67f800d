import type { TextKey, Translate } from "@shared/i18n/translate";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { OperationState } from "@shared/records/zol-operations";
import { minorText, rowName, travelText } from "@shared/travel/travel-values";
import { isObject } from "@shared/util/guards";
import { own } from "../display-value";

/** What a request carries of the user's own words, by the names that the forms have for it. */
const LABELS: Record<string, TextKey> = {
  trip_id: "travelOps.trip",
  client_id: "travelOps.client",
  itemId: "tripOps.arrangement",
  legId: "tripFlow.leg",
  destinationId: "tripFlow.destination",
  obligation_id: "travelOps.charge",
  invoice_id: "travelOps.invoice",
  name: "tripFlow.name",
  title: "travelOps.description",
  number: "travelOps.invoiceNumber",
  email: "travelOps.contactEmail",
  description: "tripFlow.description",
  question: "travelDecisions.question",
  choice: "travelDecisions.choice",
  decision_maker: "travelDecisions.maker",
  alternatives: "travelDecisions.alternatives",
  rationale: "travelDecisions.rationale",
  date: "travelOps.date",
  time: "tripOps.serviceTime",
  start: "travelOps.date",
  end: "travelOps.date",
  due: "travelOps.dueDate",
  due_date: "travelOps.dueDate",
  endDate: "tripLibrary.departure",
  workStart: "tripOps.workStart",
  workEnd: "tripOps.workEnd",
  duration_seconds: "travelTime.minutes",
  amount: "travelOps.amount",
  amount_minor: "travelOps.amount",
  basis_points: "travelOps.amount",
  rate: "travelTime.hourlyRate",
  rate_minor: "travelTime.hourlyRate",
  internal_rate_minor: "travelTime.internalCost",
  estimatedHours: "tripFlow.estimatedHours",
  payer: "travelOps.payer",
  payee: "travelOps.payee",
  source: "travelOps.source",
  external_reference: "travelOps.externalReference",
  reference: "tripOps.reference",
  reason: "travelOps.reason",
  correction_reason: "travelOps.reason",
  note: "commercial.note",
  notes: "commercial.note",
  text: "commercial.note",
};

/** What was chosen from a list, which the request names by its key. */
const CHOICES: Record<string, TextKey> = {
  kind: "tripFlow.category",
  basis: "tripFlow.basis",
  activity: "travelTime.activity",
  classification: "travelTime.classification",
  status: "travelOps.status",
};

/** What one row of a list is called. */
const ROW_NAMES = ["label", "name", "title"];

/** What a request may name by its id. */
function rowsOf(state: OperationState | null): { id: string }[] {
  if (state?.kind === "travel-operations") return Object.values(state.data.operations.records).flat();
  if (state?.kind !== "trip") return [];
  const { data, observed } = state;
  const legs = observed.route?.map(({ id, label }) => ({ id, name: label })) ?? [];
  return [...observed.items, ...data.orders.flatMap(({ changes }) => changes), ...legs];
}

/** The places of a route that was sent; no state tells what they are called. */
export const sentPlaces = ({ input: { values } }: PendingOperation): string[] =>
  (Array.isArray(values.rows) ? values.rows : [])
    .map((row) => (isObject(row) ? travelText(row, "destinationId") : ""))
    .filter(Boolean);

/**
 * All that the form of a request held, a line for each field, to be taken over where the user had changed it. The state
 * and the places tell what the records are called that it names.
 */
export function enteredText(
  { input: { values } }: PendingOperation,
  state: OperationState | null,
  t: Translate,
  language: string,
  places: { id: string; name: string }[] = [],
): string {
  const rows = [...rowsOf(state), ...places];
  const rowAt = (id: unknown) => rows.find((row) => row.id === id);
  const charge = rowAt(values.obligation_id) ?? {};

  function textOf(key: string, value: unknown, currency: string): string {
    if (typeof value === "number") {
      if (key.endsWith("_minor")) return currency && minorText(value, currency, language);
      if (key === "duration_seconds") return String(Number((value / 60).toFixed(2)));
      if (key === "basis_points") return `${value / 100} %`;
    }
    if (/(_id|Id)$/.test(key)) return rowName(rowAt(value) ?? {});
    const text = typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
    return own(CHOICES, key) ? text.replaceAll("_", " ") : text;
  }

  function fieldsOf(content: Record<string, unknown>): { label: string; text: string }[] {
    const currency = travelText(content, "currency") || travelText(charge, "currency");
    return Object.entries(content).flatMap(([key, value]) => {
      if (isObject(value)) return fieldsOf(value);
      if (Array.isArray(value)) return listOf(key, value);
      const text = textOf(key, value, currency);
      const label = own(LABELS, key) ?? own(CHOICES, key);
      return label && text ? [{ label: t(label), text }] : [];
    });
  }

  function listOf(key: string, list: unknown[]) {
    if (list.every((item) => typeof item === "string")) {
      // The headings of briefs, by the kind of record that has them; other lists hold ids.
      return isObject(values.templates) ? [{ label: key, text: list.join(", ") }] : [];
    }
    return list.filter(isObject).map((row) => {
      const named = ROW_NAMES.find((name) => travelText(row, name));
      const { [named ?? ""]: name = "", ...others } = row;
      const texts = fieldsOf(others).map(({ text }) => text);
      return { label: String(name), text: texts.join(" · ") };
    });
  }

  return fieldsOf(values)
    .map(({ label, text }) => [label, text].filter(Boolean).join(": "))
    .join("\n");
}
