import { MAX_STORED_PAGES } from "@shared/content/page-tree";
import { MAX_PINS } from "@shared/content/record-pins";
import type { ContentSnapshot } from "@shared/content/types";

export const MAX_ITEMS = 1_000;
export const MAX_BOOKINGS = 100;
/** Every version of every view counts, since none is ever taken away. */
export const MAX_SAVED_VIEWS = 1_000;
/** Of the whole state, as text. */
export const MAX_STATE_BYTES = 50_000_000;
/** Objects, lists and what they hold. A text of next to nothing else takes the parser minutes, however short it is. */
const MAX_STATE_PARTS = 3_000_000;

const MOST_ENTRIES = {
  pages: MAX_STORED_PAGES,
  items: MAX_ITEMS,
  bookings: MAX_BOOKINGS,
  savedViews: MAX_SAVED_VIEWS,
  recordPins: MAX_PINS,
} satisfies Partial<Record<keyof ContentSnapshot, number>>;

/** What is longer was not written by a store, and takes long to look through. */
export const keepsToLimits = (state: Partial<ContentSnapshot>): boolean =>
  Object.entries(MOST_ENTRIES).every(([name, most]) => {
    const list = state[name as keyof typeof MOST_ENTRIES];
    return !Array.isArray(list) || list.length <= most;
  });

const [BRACE, BRACKET, COMMA] = Buffer.from("{[,");
/** By the text, since that of a page stays the same until the page changes. */
const partCounts = new WeakMap<Buffer, number>();

function partsIn(text: Buffer): number {
  const known = partCounts.get(text);
  if (known !== undefined) return known;
  let parts = 0;
  for (let at = 0; at < text.length; at++) {
    const sign = text[at];
    if (sign === BRACE || sign === BRACKET || sign === COMMA) parts++;
  }
  partCounts.set(text, parts);
  return parts;
}

/** Whether a state, as text in pieces, is parsed in a moment. What isn't is neither read nor written. */
export function isReadableState(texts: Buffer[]): boolean {
  let bytes = 0;
  let parts = 0;
  for (const text of texts) {
    bytes += text.length;
    parts += partsIn(text);
  }
  return bytes <= MAX_STATE_BYTES && parts <= MAX_STATE_PARTS;
}
