import type { ContentPage } from "@shared/content/types";

/**
 * The JSON texts of the pages in a state. They are most of it, and a change touches few of them, so the others pass
 * from state to state as they are: frozen, with the text that is written.
 */
const texts = new WeakMap<ContentPage, string>();

export const pageText = (page: ContentPage): string => texts.get(page) ?? JSON.stringify(page);

export const copyPage = (page: ContentPage): ContentPage => JSON.parse(pageText(page));

export function sharePage(page: ContentPage): ContentPage {
  if (texts.has(page)) return page;
  // A copy, since whoever made the page may still hold parts of it.
  const text = pageText(page);
  const shared = freeze(JSON.parse(text));
  texts.set(shared, text);
  return shared;
}

function freeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null) Object.values(Object.freeze(value)).forEach(freeze);
  return value;
}
