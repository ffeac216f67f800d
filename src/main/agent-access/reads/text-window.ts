import { ensure } from "@main/records/zol-read-error";

const WINDOW_LENGTH = 16_000;
/** The longest answer, as JSON. */
export const MAX_REPLY_LENGTH = 64_000;

export const isWholeFrom = (min: number, value: unknown): value is number =>
  typeof value === "number" && Number.isSafeInteger(value) && value >= min;

export function offsetOf(value: unknown): number {
  ensure(isWholeFrom(0, value));
  return value;
}

/** Where the next window begins, or null after the last. */
export const nextOffset = (offset: number, size: number, total: number): number | null =>
  offset + size < total ? offset + size : null;

/** As much of a long text as an agent gets at once. */
export const textWindow = (text: string, offset = 0) => ({
  shown: text.slice(offset, offset + WINDOW_LENGTH),
  totalCharacters: text.length,
  nextOffset: nextOffset(offset, WINDOW_LENGTH, text.length),
});
