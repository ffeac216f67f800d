import { isObject } from "./guards";

// Readers for records that another program wrote: a value of the wrong kind counts as empty.

export function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export function recordOf(value: unknown): Record<string, unknown> {
  return isObject(value) ? value : {};
}

export function stringOf(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}

export function stringOrEmpty(value: unknown): string {
  return stringOf(value) ?? "";
}

/** Any parsed value as text. `String` alone throws on a record with a member named "toString". */
export function textOf(value: unknown): string {
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}
