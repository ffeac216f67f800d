import type { ContentPage } from "@shared/content/types";

const ROOM_BYTES = 512;

/**
 * A value as JSON, with spaces behind it as room to grow. Of a state that is as long as before, SQLite writes only what
 * differs: as long as a changed page keeps to its room, no other is written.
 */
export function roomyText(value: unknown): Buffer {
  const json = JSON.stringify(value);
  return Buffer.from(json + " ".repeat(ROOM_BYTES - (Buffer.byteLength(json) % ROOM_BYTES)));
}

/**
 * The texts of the pages in a state. They are most of it, and a change touches few of them, so the others pass from state
 * to state as they are: frozen, with the text that is written.
 */
const texts = new WeakMap<ContentPage, Buffer>();

export const pageText = (page: ContentPage): Buffer => texts.get(page) ?? roomyText(page);

export function sharePage(page: ContentPage): ContentPage {
  if (texts.has(page)) return page;
  // A copy, since whoever made the page may still hold parts of it.
  const text = pageText(page);
  const shared = freeze(JSON.parse(text.toString()));
  texts.set(shared, text);
  return shared;
}

function freeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null) Object.values(Object.freeze(value)).forEach(freeze);
  return value;
}
