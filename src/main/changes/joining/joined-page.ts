import { type PageDocument, validPageDocument } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import type { ContentPage } from "@shared/content/types";
import { textItem } from "@shared/markdown/markdown-words";
import { writtenDocument } from "@shared/markdown/written-document";
import { keptBlocks } from "../blocks/kept-blocks";
import { readText } from "../blocks/read-text";
import { joinedDocument } from "./joined-document";

/** A draft is sent again with each look at it, and a larger document wouldn't fit. The text alone is read into blocks then. */
const MAX_DOCUMENT_LENGTH = 200_000;

type PageWriting = Pick<ContentPage, "body" | "document">;

export interface PageVersions {
  old: PageWriting;
  own: PageWriting;
  newer: PageWriting;
  source: ContentPage["source"];
}

export interface JoinedPage {
  body: string;
  document?: PageDocument;
}

/** As if each were a paragraph of plain words. */
const paragraphsOf = (body: string): PageDocument =>
  body
    .trim()
    .split(/\n{2,}/)
    .map((text) => ({ id: "", type: "paragraph", props: {}, content: [textItem(text)], children: [] }));

/** Markup has no blocks until the page is opened. */
function joinedParagraphs(...bodies: string[]): string {
  const [old = [], own = [], newer = []] = bodies.map(paragraphsOf);
  const was = keptBlocks([], [], old);
  const joined = joinedDocument(was, keptBlocks(was, old, own), keptBlocks(was, old, newer));
  return `${joined.map(blockText).join("\n\n")}\n`;
}

/** A page that two have changed. Its text is written from the blocks, and never read back: it can't hold all that they do. */
export function joinedPage({ old, own, newer, source }: PageVersions): JoinedPage {
  // Where nobody had opened the page yet, its old text gets the ids that the editor has given the user's blocks.
  const was = old.document ?? readText({ page: { ...newer, source }, body: old.body });
  const page = { body: old.body, document: was, source };
  const [drafted, written] = [own, newer].map(
    ({ body, document }) => document ?? (was && readText({ page, body })),
  );
  if (!was || !drafted || !written) return { body: joinedParagraphs(old.body, own.body, newer.body) };
  const document = joinedDocument(was, drafted, written);
  const isKept = validPageDocument(document) && JSON.stringify(document).length <= MAX_DOCUMENT_LENGTH;
  return { body: writtenDocument(document), ...(isKept && { document }) };
}
