import { withNewer } from "@renderer/util/with-newer";
import type { CommandOf } from "@shared/content/content-command";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import { pageLayout } from "@shared/content/page-layout";
import type { ContentPage } from "@shared/content/types";
import { canonicalChange } from "@shared/util/canonical";
import { type PageDraft, partsOf } from "./drafts";

/** The saved page with the user's edits over it. The title of a record's page belongs to the record. */
export function workingPage(saved: PageDraft, draft: PageDraft | null): PageDraft {
  if (!draft) return saved;
  const { name, ...edited } = draft;
  const title = saved.recordBinding ? saved.title : (edited.title ?? name ?? saved.title);
  return { ...saved, ...edited, title };
}

/** The same edits on a newer revision of the page, which has another place, record or views, and the same text. */
export function onNewerPage(draft: PageDraft, saved: ContentPage): PageDraft {
  const { revision, parentId, trashRootId, recordBinding, queryViews, fileState } = saved;
  return { ...draft, revision, parentId, trashRootId, recordBinding, queryViews, fileState };
}

const PARTS = ["title", "tags", "layout", "isPrompt", "isTemplate", "text"] as const;

/**
 * The edits on a page that somebody else has saved since they began. What only one of the two has changed is as they left it.
 * Where both have changed the same, the edits stand, and it is for the user to decide.
 */
export function joinedDraft(draft: PageDraft, saved: PageDraft): { joined: PageDraft; inConflict: boolean } {
  const own = workingPage(saved, draft);
  const [mine, theirs] = [partsOf(own), partsOf(saved)];
  // What the user has written on from their own save, whose answer was lost, needs no question.
  const isOwn = draft.sent?.some((sent) => canonicalChange(sent) === canonicalChange(theirs));
  const base = isOwn ? theirs : draft.base;
  const changedIn = (parts: typeof mine, before = base) =>
    PARTS.filter((part) => !before || canonicalChange(parts[part]) !== canonicalChange(before[part]));
  const [edited, saves] = [changedIn(mine), changedIn(theirs)];
  const taken = saves
    .filter((part) => !edited.includes(part))
    .flatMap((part) => (part === "text" ? (["body", "document"] as const) : part));
  const joined = {
    ...onNewerPage(own, saved),
    ...Object.fromEntries(taken.map((field) => [field, saved[field]])),
    // Each is a choice for itself.
    blocks: base ? withNewer(base.blocks, own.blocks, saved.blocks) : own.blocks,
    baseText: saved.baseText,
    base: theirs,
    sent: undefined,
  };
  const isContested = (part: (typeof PARTS)[number]) => edited.includes(part) && saves.includes(part);
  return { joined, inConflict: changedIn(mine, theirs).some(isContested) };
}

const MAX_TAG_LENGTH = 64;

/**
 * The tags in a text that parts them by commas, also by Chinese ones. What is too long for a tag is a list that was typed
 * without them.
 */
export const tagsIn = (text: string): string[] =>
  text
    .split(/[,，]/)
    .map((tag) => tag.trim())
    .flatMap((tag) => (tag.length > MAX_TAG_LENGTH ? tag.split(/\s+/) : tag))
    .filter(Boolean);

export function savePageCommand(page: PageDraft): CommandOf<"save-page"> {
  const { id, revision, baseText, title, body, document, blocks, tags, isPrompt, isTemplate } = page;
  return {
    type: "save-page",
    id,
    expectedRevision: revision,
    ...(baseText && { expectedText: baseText }),
    title: title.slice(0, MAX_TITLE_LENGTH),
    body,
    document,
    blocks,
    layout: pageLayout(page),
    tags,
    isPrompt,
    isTemplate,
  };
}

/** Whether saving the one over the other would change nothing. */
export function hasSameContent(page: ContentPage, other: ContentPage): boolean {
  const contentOf = (version: ContentPage) =>
    canonicalChange({ ...savePageCommand(version), expectedRevision: 0, expectedText: undefined });
  return contentOf(page) === contentOf(other);
}
