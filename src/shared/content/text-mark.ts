import { MAX_TITLE_LENGTH } from "./content-model";
import { pageLayout } from "./page-layout";
import type { ContentPage } from "./types";

/** A short sum (FNV-1a) will do: nobody is to be kept from making two equal ones. */
export function markOf(text: string): string {
  let sum = 0x811c9dc5;
  for (let index = 0; index < text.length; index++) {
    sum = Math.imul(sum ^ text.charCodeAt(index), 0x01000193);
  }
  return `${text.length}-${sum >>> 0}`;
}

/**
 * Tells apart what pages say: all that a save replaces. Two branches of a repository may have different texts under the
 * same revision.
 */
export function textMark(page: ContentPage): string {
  const { recordBinding, title, body, document, blocks, tags, isPrompt, isTemplate } = page;
  // A record names its page.
  const ownTitle = recordBinding ? null : title.slice(0, MAX_TITLE_LENGTH).trim();
  return markOf(
    JSON.stringify([ownTitle, body, document, blocks, pageLayout(page), tags, isPrompt, isTemplate]),
  );
}
