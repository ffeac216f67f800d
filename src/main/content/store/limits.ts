import { MAX_STORED_PAGES } from "@shared/content/page-tree";
import { MAX_PINS } from "@shared/content/record-pins";
import type { ContentSnapshot } from "@shared/content/types";

export const MAX_ITEMS = 1_000;
export const MAX_BOOKINGS = 100;
/** Every version of every view counts, since none is ever taken away. */
export const MAX_SAVED_VIEWS = 1_000;
/** Of the whole state, as text. Far more than its lists can hold, and read in a moment. */
export const MAX_STATE_BYTES = 50_000_000;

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
