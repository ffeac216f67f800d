import { listOf, recordOf, stringOrEmpty } from "@shared/util/loose";
import * as z from "zod/mini";

// Pieces for the schemas of replies. Another program wrote what is in them, and nothing of it is refused: whatever is
// missing or has another shape reads as empty.

export const text = z.transform(stringOrEmpty);

const numberOf = (value: unknown) => (typeof value === "number" && Number.isFinite(value) ? value : 0);

/** Only a real number counts. */
export const number = z.transform(numberOf);

/** One that came as text counts too. */
export const figure = z.transform((value: unknown) => numberOf(Number(value)));

export const flag = z.transform((value: unknown) => value === true);

/** Whatever is there counts, such as the 1 of a database. */
export const truth = z.transform(Boolean);

export const record = <Shape extends z.core.$ZodLooseShape>(shape: Shape) =>
  z.pipe(z.transform(recordOf), z.object(shape));

export const list = <Item extends z.ZodMiniType>(item: Item) => z.pipe(z.transform(listOf), z.array(item));

/** Texts with something in them. */
export const filledTexts = z.transform((value: unknown) => listOf(value).map(stringOrEmpty).filter(Boolean));

/** An object with members of one kind. */
export const byName = <Value extends z.ZodMiniType>(value: Value) =>
  z.pipe(z.transform(recordOf), z.record(z.string(), value));

/** Means something to the other program alone, and goes back as it came. */
export const theirs = z.transform((value: unknown) => value);

/** All that came stays beside what is read of it: it goes back as it was, with what only the other program knows. */
export const returned = <Shape extends z.core.$ZodLooseShape>(shape: Shape) => {
  const known = record(shape);
  return z.transform((value: unknown) => ({ ...known.parse(value), whole: recordOf(value) }));
};
