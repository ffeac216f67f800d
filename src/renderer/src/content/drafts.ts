import { keptDrafts } from "@renderer/util/kept-drafts";
import { pageDraftPrefix } from "@renderer/util/unsaved-text";
import { pageLayout } from "@shared/content/page-layout";
import { markOf, textMark } from "@shared/content/text-mark";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { isObject } from "@shared/util/guards";
import { useState } from "react";

/** What edits started from. */
export interface PageVersion {
  revision: number;
  /** The `textMark` of that revision. Hosted pages, and drafts of older versions, go by the revision alone. */
  baseText?: string | undefined;
}

export const isSameVersion = (one: PageVersion, other: PageVersion): boolean =>
  one.revision === other.revision && (!one.baseText || !other.baseText || one.baseText === other.baseText);

/** The service may store a text in another form than it got, and has no branches. */
export const baseTextOf = ({ hosted }: Pick<ContentSnapshot, "hosted">, page: ContentPage) =>
  hosted ? undefined : textMark(page);

/**
 * The things of a page that a save sends, each for itself. Blanks at the end of a line make no other text, which may be long: its
 * mark will do.
 */
export function partsOf(page: ContentPage) {
  const { title, tags, isPrompt, isTemplate, blocks, body, document } = page;
  const text = markOf(JSON.stringify([body, document]).replaceAll(/(?<!\\n|\s)(\\n|\s)+(?=\\n|")/g, ""));
  return { title: title.trim(), tags, layout: pageLayout(page), isPrompt, isTemplate, blocks, text };
}

/** A page as the user last edited it. Its version is that of the saved page that the edits started from. */
export interface PageDraft extends ContentPage, PageVersion {
  /** What the saved page said when the edits began. Drafts of older versions don't tell. */
  base?: ReturnType<typeof partsOf>;
  /** What was sent since the service last said that it has it. Some of it may have arrived. */
  sent?: ReturnType<typeof partsOf>[] | undefined;
  /** The title in drafts of older versions. */
  name?: string;
}

const pageDrafts = keptDrafts((kept) => (isObject(kept) ? (kept as unknown as PageDraft) : null));

export const { readDraft, writeDraft } = pageDrafts;

/** Of one page in one store, and on a hosted store of one account. */
export function draftKey(
  {
    workspaceId,
    contentWorkspaceId,
    hosted,
  }: Pick<ContentSnapshot, "workspaceId" | "contentWorkspaceId" | "hosted">,
  pageId: string,
): string {
  const scope = hosted ? JSON.stringify(hosted) : workspaceId;
  return `${pageDraftPrefix(scope)}${contentWorkspaceId}:${pageId}`;
}

/** The ids of the pages in this store that have unsaved edits. */
export function useEditedPages(snapshot: ContentSnapshot): string[] {
  const beginning = draftKey(snapshot, "");
  return pageDrafts.useKeys(beginning).map((key) => key.slice(beginning.length));
}

/** A page's unsaved edits. With `requireResume`, those found at first are only offered until the user resumes them. */
export function useDraft(key: string, requireResume = false) {
  const [resumed, setResumed] = useState(!requireResume);
  const { draft, draftFailed } = pageDrafts.useDraft(key);
  return {
    draft: resumed ? draft : null,
    setDraft(value: PageDraft | null) {
      setResumed(true);
      writeDraft(key, value);
    },
    draftFailed,
    pendingDraft: !resumed && draft !== null,
    resumeDraft: () => setResumed(true),
  };
}
