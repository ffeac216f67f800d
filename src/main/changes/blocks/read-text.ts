import { type PageDocument, validPageDocument } from "@shared/content/page-document";
import type { ContentPage } from "@shared/content/types";
import { markdownBlocks } from "@shared/markdown/markdown-blocks";
import { keptBlocks } from "./kept-blocks";
import type { KnownMention } from "./page-mentions";

export interface PageText {
  /** The page as it was, if there was one. */
  page?: Pick<ContentPage, "body" | "document" | "source">;
  body: string;
  mentions?: KnownMention[];
}

/** The blocks of a page with this new text, or null where only the page's editor can make them. */
export function readText({ page, body, mentions }: PageText): PageDocument | null {
  // As the page's editor reads it.
  const lineEnd = page?.source?.kind === "template" ? "\n" : " ";
  let hasMarkup = false;
  const blocksOf = (text: string) =>
    markdownBlocks(text, lineEnd, () => {
      hasMarkup = true;
      return null;
    });
  const blocks = blocksOf(body);
  const old = validPageDocument(page?.document) ? page.document : null;
  // Markup takes a browser. Where there are no blocks yet, the text alone will do until the page is opened.
  if (hasMarkup && !old) return null;
  const document = keptBlocks(old ?? [], page && old ? blocksOf(page.body) : [], blocks, mentions);
  return validPageDocument(document) ? document : null;
}
