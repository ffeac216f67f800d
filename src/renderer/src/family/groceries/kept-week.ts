/*
 * Checks unsaved edits that were kept as plain data before they are used as a week again. One
 * schema covers both the draft and its basis, and if either fails, neither is restored.
 */
import { GROUPS, type GroceryDraft } from "@morlex/planning";
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";

const item = z.object({
  id: z.string(),
  name: z.string(),
  group: z.enum(GROUPS),
  quantity: z.number(),
  unit: z.string(),
  priceCents: z.nullable(z.number()),
  priceDate: z.nullable(z.string()),
  reason: z.string(),
  pinned: z.boolean(),
  stockUnknown: z.boolean(),
});

const draft = z.object({
  items: z.array(item),
  context: z.object({
    people: z.number(),
    awayDays: z.number(),
    awayPersonDays: z.optional(z.number()),
    guestMeals: z.number(),
    skip: z.boolean(),
    reason: z.string(),
  }),
  removed: z.array(z.string()),
  notes: z.string(),
});

const isKeptWeek = accepts(z.object({ week: z.string(), draft, basis: draft }));

/** The unsaved edits of a week. */
export interface KeptWeek {
  /** The Sunday of the week. */
  week: string;
  draft: GroceryDraft;
  /** How the week was stored when its edits began. */
  basis: GroceryDraft;
}

/**
 * The kept object itself comes back, not a parsed copy. The cast can hide a gap between the schema
 * and GroceryDraft, so a change to that type needs a matching one above.
 */
export const readKeptWeek = (kept: unknown): KeptWeek | null =>
  isKeptWeek(kept) ? (kept as KeptWeek) : null;
