/**
 * Lets a colour through only in computed form and with channels up to 255; anything else gives
 * null.
 */
const MAX_CHANNEL = 255;

/** As a browser writes a computed colour. */
const COMPUTED_COLOR = /^rgba?\((\d{1,3}), (\d{1,3}), (\d{1,3})(?:, (?:0|1|0?\.\d+))?\)$/;

export function toWindowBackgroundColor(value: unknown): string | null {
  const match = typeof value === "string" ? COMPUTED_COLOR.exec(value) : null;
  // The pattern admits `rgb(300, 0, 0)`, which fails here. Alpha isn't captured, so only the three
  // colour channels are compared.
  return match?.slice(1).every((channel) => Number(channel) <= MAX_CHANNEL) ? match[0] : null;
}
