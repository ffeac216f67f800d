import { isString } from "@shared/util/guards";
import { knownFields } from "@shared/util/records";
import { MAX_NAME_CHARS, MAX_NOTE_CHARS } from "./limits";

// The extension's files change under the reader and may come with a cloned project: no field is trusted.

export const stringValue = (value: unknown) => (isString(value) && value ? value : undefined);

export const numberValue = (value: unknown) =>
  typeof value === "number" && Number.isFinite(value) ? value : undefined;

export const booleanValue = (value: unknown) => (typeof value === "boolean" ? value : undefined);

export const boundedString = (value: unknown, max = MAX_NOTE_CHARS) => stringValue(value)?.slice(0, max);

/** A name, an id or a time. */
export const nameValue = (value: unknown) => boundedString(value, MAX_NAME_CHARS);

export function jsonText(value: unknown, max: number): string | undefined {
  if (value === undefined) return undefined;
  try {
    return (isString(value) ? value : JSON.stringify(value, null, 2)).slice(0, max);
  } catch {
    // What could be parsed can still be nested too deeply to be written.
    return "[unserializable value]";
  }
}

/** An optional field that has no value is left out. */
export const present = <Fields extends object>(fields: Fields) => knownFields(fields) as Fields;

/** The one match; null when there is none, or more than one. */
export const only = <Item>(matches: Item[]) => (matches.length === 1 ? matches[0] : null) ?? null;
