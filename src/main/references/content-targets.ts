import type { RecordTitles } from "@main/records/client/record-titles";
import type { PageBlock } from "@shared/content/page-document";
import { placeOfAlikeFile } from "@shared/content/page-files";
import { placeOfAlike } from "@shared/content/readable-title";
import type { ReferenceMatch } from "@shared/content/types";
import { MAX_LABEL_LENGTH } from "@shared/content/workspace-references";
import { searchedText, searchTokens } from "@shared/util/token-search";
import { contentOf, lineText } from "./content-lines";
import type { ContentOwner } from "./content-owners";
import { presentWords, withPresentTitle } from "./present-names";

type Kind = "page" | "section" | "file" | "block";

export interface FoundTarget {
  /** What has the words: a page without blocks has them as its blocks would. */
  kind: Kind;
  match: ReferenceMatch;
  /** It has the whole query, not only its words. */
  isAsTyped: boolean;
}

/** The words that the text doesn't have. */
const missingFrom = (text: string, words: RegExp[]) => words.filter((word) => !word.test(text));

const kindOf = ({ type }: PageBlock): Kind => (type === "heading" ? "section" : "block");

/**
 * What has every word in its label, the title of its page or the name of its workspace: pages, each with its blocks,
 * then files. A page without blocks is found by its text. With the titles of records, all is called as it is now.
 */
export function* findTargets(
  { name, snapshot }: ContentOwner,
  query: string,
  titles?: RecordTitles,
): Generator<FoundTarget> {
  const matchOf = (kind: Kind, itemId: string, label: string, breadcrumb: string, blockId = "") => ({
    reference: {
      authority: "workspace-content" as const,
      workspaceId: snapshot.contentWorkspaceId ?? "",
      itemId,
      targetKind: kind,
      blockId,
      revision: 0,
    },
    label: label.slice(0, MAX_LABEL_LENGTH),
    breadcrumb,
    workspaceName: name,
  });
  const typed = searchedText(query).trim();
  const wordsOf = titles && presentWords(snapshot, titles);
  const pages = titles ? snapshot.pages.map((page) => withPresentTitle(page, titles)) : snapshot.pages;

  const wanted = missingFrom(searchedText(name), searchTokens(query));
  for (const [at, page] of pages.entries()) {
    if (page.trashRootId) continue;
    const title = searchedText(page.title);
    const wantedInBlocks = missingFrom(title, wanted);
    const { lines, text } = contentOf(snapshot.pages[at] ?? page);
    if (missingFrom(text, wantedInBlocks).length === 0) {
      const match = matchOf("page", page.id, page.title, placeOfAlike(pages, page));
      const isAsTyped = title.includes(typed) || text.includes(typed);
      yield { kind: wantedInBlocks.length === 0 ? "page" : "block", match, isAsTyped };
    }
    for (const { block, references, ...stored } of lines) {
      const label = wordsOf && references.length > 0 ? lineText(block, wordsOf) : stored.label;
      const lineWords = label === stored.label ? stored.text : searchedText(label);
      const kind = kindOf(block);
      if (!label || missingFrom(lineWords, wantedInBlocks).length > 0) continue;
      const match = matchOf(kind, page.id, label, page.title, block.id);
      yield { kind, match, isAsTyped: lineWords.includes(typed) };
    }
  }
  const placeOf = placeOfAlikeFile({ ...snapshot, pages });
  for (const item of snapshot.items) {
    const itemName = searchedText(item.name);
    if (item.trashed || missingFrom(itemName, wanted).length > 0) continue;
    const match = matchOf("file", item.id, item.name, placeOf(item));
    yield { kind: "file", match, isAsTyped: itemName.includes(typed) };
  }
}
