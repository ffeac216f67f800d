const PREVIEW_CODE_POINTS = 120;

/** Counts code points, so a cut never splits a surrogate pair. */
export function truncateTitle(text: string, max: number): string {
  // A code point takes at most two units: this much of the text tells whether it is too long.
  const points = [...text.slice(0, max * 2 + 1)];
  return points.length <= max ? text : `${points.slice(0, max).join("")}…`;
}

/** The text as one short line, or null when it is blank. */
export function sessionPreview(text: string): string | null {
  const line = text.replace(/\s+/g, " ").trim();
  return line ? truncateTitle(line, PREVIEW_CODE_POINTS) : null;
}
