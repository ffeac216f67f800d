import type { ContentPage } from "@shared/content/types";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

/**
 * Whether a page's file got another text while its blocks stayed as they were, since other tools know only Markdown.
 * The page would go on showing the blocks, and the next save would write them over the new text.
 */
export function hasNewTextOnly(saved: ContentPage, file: string): boolean {
  const outside = parseJson(file);
  return (
    saved.document !== null &&
    isObject(outside) &&
    outside.body !== saved.body &&
    JSON.stringify(outside.document) === JSON.stringify(saved.document)
  );
}
