import { validPageDocument } from "@shared/content/page-document";
import { placeOfAlike } from "@shared/content/readable-title";
import { blockText, flattenBlocks } from "@shared/content/reference-blocks";
import type { ContentPage, ReferenceMatch } from "@shared/content/types";
import { MAX_LABEL_LENGTH } from "@shared/content/workspace-references";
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
  text: label.toLocaleLowerCase(),
});

function blockTargets({ id, document }: ContentPage): Target[] {
  if (!validPageDocument(document)) return [];
  return flattenBlocks(document).flatMap((block) => {
    const label = blockText(block).trim();
    return label ? [target(block.type === "heading" ? "section" : "block", id, label, block.id)] : [];
  });
}

/** A local store replaces a page that changes, and keeps the others as they are. */
const known = new WeakMap<ContentPage, Target[]>();

function targetsIn(page: ContentPage): Target[] {
  const targets = known.get(page) ?? blockTargets(page);
  known.set(page, targets);
  return targets;
}

/** The words that the text doesn't have. */
const missingFrom = (text: string, words: string[]) => words.filter((word) => !text.includes(word));

/**
 * What has every word in its label, the title of its page or the name of its workspace: pages, each with its blocks,
 * then files.
 */
export function* findTargets({ name, snapshot }: ContentOwner, words: string[]): Generator<ReferenceMatch> {
  const found = ({ kind, itemId, blockId, label }: Target, breadcrumb = ""): ReferenceMatch => ({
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

  const wanted = missingFrom(name.toLocaleLowerCase(), words);
  for (const page of snapshot.pages) {
    if (page.trashRootId) continue;
    const title = target("page", page.id, page.title);
    const wantedInBlocks = missingFrom(title.text, wanted);
    if (wantedInBlocks.length === 0) yield found(title, placeOfAlike(snapshot.pages, page));
    for (const block of targetsIn(page)) {
      if (wantedInBlocks.every((word) => block.text.includes(word))) yield found(block, page.title);
    }
  }
  for (const item of snapshot.items) {
    const file = target("file", item.id, item.name);
    if (!item.trashed && missingFrom(file.text, wanted).length === 0) yield found(file);
  }
}
