export function isString(value: unknown): value is string {
  return typeof value === "string";
}

/** A record: not null and not a list. */
export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

const INHERITED_KEYS = ["__proto__", "prototype", "constructor"];

/** Writing such a member from outside data would change every object. */
export function isInheritedKey(key: string): boolean {
  return INHERITED_KEYS.includes(key);
}
