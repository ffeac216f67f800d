/*
 * Describes the six commands that change the grocery plan, told apart by their type. Objects are
 * strict, so an unknown field fails the whole command; the sources are the exception, where any
 * object passes and the code that carries out the command looks closer.
 */
import { dateValid, GROUPS } from "@morlex/planning";
import { z } from "zod";

/**
 * Serves priceDate too, so a rule that holds for weeks alone can't be added here.
 */
const week = z.string().refine(dateValid);
const amount = z.number().nonnegative();

const item = z.strictObject({
  id: z.string().min(1),
  name: z.string(),
  group: z.enum(GROUPS),
  quantity: amount,
  unit: z.string(),
  priceCents: z.int().nullable(),
  priceDate: week.nullable(),
  reason: z.string(),
  pinned: z.boolean(),
  stockUnknown: z.boolean(),
});

/**
 * The limits fit together: 30 people for 7 days make the 210 of awayPersonDays. Zero passes for
 * these amounts, a negative number doesn't.
 */
const draft = z.strictObject({
  items: z.array(item),
  context: z.strictObject({
    people: amount.max(30),
    awayDays: amount.max(7),
    awayPersonDays: amount.max(210).optional(),
    guestMeals: amount.max(500),
    skip: z.boolean(),
    reason: z.string().max(1000),
  }),
  removed: z.array(z.string()),
  notes: z.string().max(4000),
});

const sent = { expected: z.int(), requestId: z.string() };

/** A request is checked by it and then read as it came: plans are compared as texts, where the order of fields counts. */
export const groceryCommand = z.discriminatedUnion("type", [
  z.strictObject({ type: z.literal("initialize"), start: week, ...sent }),
  z.strictObject({ type: z.literal("save-week"), week, draft, ...sent }),
  z.strictObject({ type: z.literal("accept-week"), week, ...sent }),
  z.strictObject({ type: z.literal("sources"), sources: z.looseObject({}), ...sent }),
  z.strictObject({
    type: z.literal("stock"),
    name: z.string().trim().min(1),
    unit: z.string().trim().min(1),
    onHand: amount.nullable(),
    inbound: amount.nullable(),
    ...sent,
  }),
  z.strictObject({
    type: z.literal("feedback"),
    week,
    note: z.string().max(2000),
    kind: z.enum(["repeat", "avoid", "too_much", "ran_out"]).optional(),
    itemId: z.string().optional(),
    ...sent,
  }),
]);

/**
 * The input type fits here because the body is used as it was sent, not as the parser would return
 * it.
 */
export type GroceryCommand = z.input<typeof groceryCommand>;
