// Pieces for the checks of what another program sent. The page checks some of it too, hence the small form of zod.
import * as z from "zod/mini";
import { isObject } from "./guards";

/** Between so many characters, as JavaScript counts them. */
export const boundedText = (max: number, min = 0) => z.string().check(z.minLength(min), z.maxLength(max));

/** The same with more in it than white space. */
export const filledText = (max: number) => boundedText(max).check(z.refine((text) => text.trim() !== ""));

export const boundedList = <Item extends z.ZodMiniType>(item: Item, max: number, min = 0) =>
  z.array(item).check(z.minLength(min), z.maxLength(max));

export const areDistinct = (values: unknown[]): boolean => new Set(values).size === values.length;

/** A whole number that JavaScript holds exactly. */
export const wholeFrom = (min: number) => z.int().check(z.minimum(min));

/** A SHA-256, in lower case. */
export const digest = z.string().check(z.regex(/^[0-9a-f]{64}$/));

export const requestId = z.string().check(z.regex(/^[A-Za-z0-9_-]{1,100}$/));

/** How a record model writes the keys of its parts. */
export const modelKey = z.string().check(z.regex(/^[a-z][a-z0-9_]{0,99}$/));

/** The key of a record's field; the names that every object inherits are no such keys. */
export const fieldKey = z.string().check(z.regex(/^(?!(constructor|prototype)$)[a-z][a-z0-9_]{0,99}$/));

export const scalar = z.union([z.null(), z.boolean(), z.string(), z.number()]);

/** A member that has a type for those who read it, and that no value is refused for. */
export const unchecked = <Type>() => z.optional(z.custom<Type>());

/** An object whose members are nobody's business here. */
export const anyObject = z.custom<Record<string, unknown>>(isObject);

// Zod's own record passes over a member named "__proto__" without a look at it.
const ownMembers = z.custom<object>((value) => isObject(value) && !Object.hasOwn(value, "__proto__"));

/** An object with members of one kind, at most so many. */
export const mapOf = <Value extends z.ZodMiniType>(
  value: Value,
  { key = z.string(), max = Infinity }: { key?: z.ZodMiniType<string, string>; max?: number } = {},
) => z.pipe(ownMembers, z.record(key, value).check(z.refine((map) => Object.keys(map).length <= max)));

/** How long the value's JSON text is. What has none, such as a value nested too deeply, counts as endless. */
export function jsonLength(value: unknown): number {
  try {
    return JSON.stringify(value)?.length ?? Infinity;
  } catch {
    return Infinity;
  }
}

/** A check against a schema. It only judges: the caller keeps the value as it came, unnamed members included. */
export function accepts<Schema extends z.ZodMiniType>(schema: Schema, maxJsonLength?: number) {
  return (value: unknown): value is z.infer<Schema> =>
    (maxJsonLength === undefined || jsonLength(value) <= maxJsonLength) && schema.safeParse(value).success;
}
