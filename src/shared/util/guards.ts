export function isString(value: unknown): value is string {
  return typeof value === "string";
}

/** A record: not null and not a list. */
export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}
