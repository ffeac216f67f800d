/** Smaller values are seconds since the epoch, not milliseconds. */
const FIRST_MILLISECONDS_VALUE = 1_000_000_000_000;

/** Milliseconds since the epoch; the current time for a value that names no time. */
export function parseTimestamp(value: unknown): number {
  const text = typeof value === "string" ? value.trim() : "";
  const number = text ? Number(text) : value;
  if (typeof number === "number" && Number.isFinite(number)) {
    return number < FIRST_MILLISECONDS_VALUE ? number * 1000 : number;
  }
  const date = Date.parse(text);
  return Number.isNaN(date) ? Date.now() : date;
}
