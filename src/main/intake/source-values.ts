const MAX_VALUES = 40;
/** Shorter pieces say nothing, longer ones too much. */
const MIN_LENGTH = 4;
const MAX_LENGTH = 219;

/** The lines and sentences of a text, as evidence of where it belongs. */
export function sourceValues(text: string): string[] {
  const pieces = text
    .split(/[\r\n]+|(?<=[.!?])\s+/)
    .map((piece) => piece.trim())
    .filter(({ length }) => length >= MIN_LENGTH && length <= MAX_LENGTH);
  return [...new Set(pieces)].slice(0, MAX_VALUES);
}
