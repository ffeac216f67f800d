import { type PageBlock, validPageDocument } from "@shared/content/page-document";
import { placeOfAlikeFile } from "@shared/content/page-files";
import { placeOfAlike } from "@shared/content/readable-title";
import { blockText, flattenBlocks, inlineText } from "@shared/content/reference-blocks";
import type { ContentPage, ReferenceMatch } from "@shared/content/types";
import { MAX_LABEL_LENGTH } from "@shared/content/workspace-references";
import { searchedText } from "@shared/util/token-search";
import type { ContentOwner } from "./content-owners";

type Kind = "page" | "section" | "file" | "block";

/** Something of a store that a reference can point at. */
interface Target {
  kind: Kind;
  itemId: string;
  blockId: string;
  label: string;
  /** The whole label, as searches compare it. */
  text: string;
}

const target = (kind: Kind, itemId: string, label: string, blockId = ""): Target => ({
  kind,
  itemId,
  blockId,
  label: label.slice(0, MAX_LABEL_LENGTH),
  text: searchedText(label),
});

/** The cells of a table don't run together. */
function labelOf(block: PageBlock): string {
  if (block.type !== "table") return blockText(block).trim();
  const cells = block.content.rows.flatMap((row) => row.cells);
  const texts = cells.map((cell) => (Array.isArray(cell) ? cell : cell.content).map(inlineText).join(""));
  return texts.filter((text) => text.trim()).join(" ");
}

interface PageContent {
  blocks: Target[];
  /** Of a page that has no blocks yet, as searches compare it. */
  text: string;
}

function readContent({ id, document, body }: ContentPage): PageContent {
  if (!validPageDocument(document)) return { blocks: [], text: searchedText(body) };
  const blocks = flattenBlocks(document).flatMap((block) => {
    const label = labelOf(block);
    return label ? [target(block.type === "heading" ? "section" : "block", id, label, block.id)] : [];
  });
  return { blocks, text: "" };
}

/** A local store replaces a page that changes, and keeps the others as they are. */
const known = new WeakMap<ContentPage, PageContent>();

function contentOf(page: ContentPage): PageContent {
  const content = known.get(page) ?? readContent(page);
  known.set(page, content);
  return content;
}

/** The words that the text doesn't have. */
const missingFrom = (text: string, words: string[]) => words.filter((word) => !text.includes(word));

export interface FoundTarget {
  /** What has the words: a page without blocks has them as its blocks would. */
  kind: Kind;
  match: ReferenceMatch;
}

/**
 * What has every word in its label, the title of its page or the name of its workspace: pages, each with its blocks,
 * then files. A page without blocks is found by its text.
 */
export function* findTargets({ name, snapshot }: ContentOwner, words: string[]): Generator<FoundTarget> {
  const matchOf = ({ kind, itemId, blockId, label }: Target, breadcrumb = ""): ReferenceMatch => ({
    reference: {
      authority: "workspace-content",
      workspaceId: snapshot.contentWorkspaceId ?? "",
      itemId,
      targetKind: kind,
      blockId,
      revision: 0,
    },
    label,
    breadcrumb,
    workspaceName: name,
  });

  const wanted = missingFrom(searchedText(name), words);
  for (const page of snapshot.pages) {
    if (page.trashRootId) continue;
    const title = target("page", page.id, page.title);
    const wantedInBlocks = missingFrom(title.text, wanted);
    const { blocks, text } = contentOf(page);
    if (missingFrom(text, wantedInBlocks).length === 0) {
      const match = matchOf(title, placeOfAlike(snapshot.pages, page));
      yield { kind: wantedInBlocks.length === 0 ? "page" : "block", match };
    }
    for (const block of blocks) {
      if (wantedInBlocks.every((word) => block.text.includes(word)))
        yield { kind: block.kind, match: matchOf(block, page.title) };
    }
  }
  const placeOf = placeOfAlikeFile(snapshot);
  for (const item of snapshot.items) {
    const file = target("file", item.id, item.name);
    if (!item.trashed && missingFrom(file.text, wanted).length === 0)
      yield { kind: "file", match: matchOf(file, placeOf(item)) };
  }
}
