import * as z from "zod/mini";
import { dateValid } from "./days";

/** A command that carries the sources may hold 4,000,000 characters, with its other fields. */
const MAX_SOURCES_LENGTH = 3_999_000;

const day = z.string().check(z.refine(dateValid));
const moment = z
  .string()
  .check(z.refine((text) => dateValid(text.slice(0, 10)) && !Number.isNaN(Date.parse(text))));
const cents = z.nullable(z.int());

const order = z.looseObject({
  id: z.string(),
  merchant: z.string(),
  date: day,
  kind: z.string(),
  status: z.string(),
  totalCents: cents,
  refundCents: cents,
  evidence: z.string(),
  items: z.array(
    z.looseObject({ name: z.string(), quantity: z.number().check(z.nonnegative()), priceCents: cents }),
  ),
});

const sources = z.looseObject({
  capturedAt: z.optional(moment),
  lastSuccess: z.optional(
    z.looseObject({ calendar: z.optional(z.string()), reminders: z.optional(z.string()) }),
  ),
  failed: z.optional(z.array(z.string())),
  coverage: z.array(z.string()),
  /** The name of the calendar in each file; null where it isn't known, since the file can't be read. */
  calendars: z.optional(z.record(z.string(), z.nullable(z.string()))),
  calendar: z.array(
    z.looseObject({ id: z.string(), title: z.string(), start: moment, end: moment, calendar: z.string() }),
  ),
  reminders: z.array(z.looseObject({ id: z.string(), name: z.string() })),
  orders: z.array(order),
});

export type GroceryOrder = z.infer<typeof order>;
/** The household's evidence: appointments, shared requests and what was bought. */
export type GrocerySources = z.infer<typeof sources>;

/** Throws unless the planner can read the value and a command can carry it. */
export function validateSources(value: unknown): asserts value is GrocerySources {
  if (!sources.safeParse(value).success || JSON.stringify(value).length > MAX_SOURCES_LENGTH) {
    throw new Error("invalid");
  }
}
