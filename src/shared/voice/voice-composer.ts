export interface InterimPlacement {
  value: string;
  interimLength: number;
  caret: number;
}

/** Puts the transcript so far at the anchor, in place of the one that stood there before. */
export function applyInterim(
  value: string,
  anchor: number,
  previousLength: number,
  text: string,
): InterimPlacement {
  return {
    value: value.slice(0, anchor) + text + value.slice(anchor + previousLength),
    interimLength: text.length,
    caret: anchor + text.length,
  };
}

export function joinTranscript(...parts: string[]): string {
  return parts
    .map((part) => part.trim())
    .filter(Boolean)
    .join(" ");
}
