import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

/** The list that a column holds as text; an empty one where it holds anything else. */
export function storedList(text: unknown): unknown[] {
  const value = isString(text) ? parseJson(text) : undefined;
  return Array.isArray(value) ? value : [];
}

export function storedObject(text: unknown): Record<string, unknown> | null {
  const value = isString(text) ? parseJson(text) : undefined;
  return isObject(value) ? value : null;
}
