import { accepts, boundedList, mapOf, scalar } from "@shared/util/shapes";
import * as z from "zod/mini";

/** What an agency records about a trip's money and time, and about the trip as a whole. */
export const TRAVEL_ACTIONS = [
  "define-obligation",
  "schedule-obligation",
  "record-payment",
  "confirm-payment",
  "reverse-payment",
  "allocate-payment",
  "save-payment-reference",
  "save-billing-contact",
  "prepare-invoice",
  "issue-invoice",
  "adopt-legacy-invoice",
  "reconcile-opening",
  "record-adjustment",
  "set-budget",
  "start-timer",
  "stop-timer",
  "save-time",
  "save-week",
  "bill-time",
  "save-decision",
  "save-travel-pack",
  "archive-trip",
  "restore-trip",
] as const;

const MAX_LIST = 5_000;
/** Of one table: some years of an agency's time entries. */
const MAX_ROWS = 50_000;

const list = <Item extends z.ZodMiniType>(item: Item) => boundedList(item, MAX_LIST);
const table = <Row extends z.ZodMiniType>(row: Row) => boundedList(row, MAX_ROWS);
const text = z.string();
const textOrNull = z.nullable(text);
/** An amount, in the smallest unit of its currency. */
const amount = z.int();
const amountOrNull = z.nullable(amount);

const flatRow = z.intersection(z.object({ id: text }), mapOf(scalar));

/** A record as a plain row: an id and simple values. */
export type FlatRow = z.infer<typeof flatRow>;

/** What a charge comes to. Its further fields are read with `travelText` and `travelNumber`. */
const obligation = z.looseObject({
  id: text,
  currency: text,
  amount_minor: amount,
  total_minor: amount,
  paid_minor: amount,
  remaining_minor: amount,
  supplier_paid_minor: amount,
  supplier_remaining_minor: amountOrNull,
  next_due: textOrNull,
});

const invoice = z.looseObject({
  id: text,
  status: text,
  total_minor: amountOrNull,
  paid_minor: amountOrNull,
  remaining_minor: amountOrNull,
  opening_balance_minor: amountOrNull,
});

const summary = z.object({
  currency: text,
  travel_cost_minor: amount,
  agency_fees_minor: amount,
  supplier_due_minor: amount,
  commissions_minor: amount,
  client_funds_held_minor: amount,
  unapplied_minor: amount,
});

const named = { id: text, name: text };

const packSource = z.object({
  trip: z.object(named),
  digest: text,
  approved_version: z.nullable(z.int()),
  items: list(
    z.object({
      ...named,
      description: text,
      status: z.enum(["confirmed", "unconfirmed"]),
      date: textOrNull,
      time: textOrNull,
    }),
  ),
  contacts: list(z.object({ ...named, email: textOrNull, phone: textOrNull })),
  documents: list(z.object(named)),
});

const travelOperations = z.object({
  format: z.literal("travel-operations/1"),
  actor: text,
  /** By the entity's key. */
  records: mapOf(table(flatRow)),
  money: z.object({
    obligations: table(obligation),
    invoices: table(invoice),
    receipts: table(flatRow),
    summaries: list(summary),
    reversed_ids: list(text),
    exceptions: list(z.object({ kind: text, id: text })),
  }),
  pack: z.nullable(packSource),
});

export type MoneyObligation = z.infer<typeof obligation>;
export type MoneyInvoice = z.infer<typeof invoice>;
export type MoneySummary = z.infer<typeof summary>;
/** What a trip's travel pack is made from. */
export type TravelPackSource = z.infer<typeof packSource>;
export type TravelOperations = z.infer<typeof travelOperations>;

export const validTravelOperations = accepts(travelOperations);
