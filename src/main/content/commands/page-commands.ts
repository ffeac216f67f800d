/*
 * Creates pages, saves their content, and ties them to library entries, records and saved views.
 * Each command checks the state it was handed before it gives a change to `applyPageChange` or
 * `updatePage`, so a refusal comes before its own change. Changes to an existing page need the
 * revision that the caller saw. Creation has no such revision and relies on a receipt instead,
 * which turns a repeated request into a quiet return.
 */
import { refuseUnless } from "@main/content/content-error";
import type { CommandOf } from "@shared/content/content-command";
import { libraryIdentity } from "@shared/content/library-binding";
import { textMark } from "@shared/content/text-mark";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import {
  applyPageChange,
  type Edit,
  isLivePage,
  isUsedId,
  pageOf,
  refuseTooManyPages,
  updatePage,
} from "./edit";
import { completeOperation, isRepeated } from "./operations";

/** The times that a page brings along from where it was kept before. */
export interface ImportedTimes {
  createdAt: number;
  updatedAt: number;
}

export function createPage(
  edit: Edit,
  command: CommandOf<"create-page">,
  importedTimes?: ImportedTimes,
): void {
  const { store, state } = edit;
  const { id, libraryBinding, recordBinding, queryViews = [] } = command;
  const entry = libraryBinding && libraryIdentity(libraryBinding);
  // Pages in the trash count here too, so an entry stays taken while its page could still be
  // restored.
  refuseUnless(
    !entry ||
      state.pages.every((page) => !page.libraryBinding || libraryIdentity(page.libraryBinding) !== entry),
    "conflict",
  );
  // The page's own id is left out, so a repeated creation whose page already holds the record
  // still gets as far as its receipt.
  refuseUnless(!recordBinding || !boundElsewhere(state, recordBinding, id), "conflict");
  // The imported times belong to the input: the same command with other times counts as another
  // request under this name and is refused.
  const operation = { name: `page-${id}`, input: JSON.stringify({ command, importedTimes }) };
  // Has to come before the check for a used id, which would refuse every repeat because the first
  // call took that id.
  if (isRepeated(store, operation)) return;
  refuseUnless(hasViews(state, queryViews), "invalid");
  refuseTooManyPages(state, 1);
  refuseUnless(!isUsedId(state, id), "conflict");
  refuseUnless(command.parentId === null || isLivePage(state, command.parentId), "invalid");

  // Read once, so that a page without imported times starts with equal times of creation and
  // update.
  const now = store.now();
  applyPageChange(edit, {
    before: null,
    after: {
      format: "page-json",
      tags: command.tags ?? [],
      isPrompt: command.isPrompt ?? false,
      isTemplate: command.isTemplate ?? false,
      createdAt: importedTimes?.createdAt ?? now,
      updatedAt: importedTimes?.updatedAt ?? now,
      source: command.source ?? null,
      libraryBinding: libraryBinding ?? null,
      recordBinding: recordBinding ?? null,
      operational: command.operational ?? null,
      queryViews,
      layout: command.layout,
      id,
      parentId: command.parentId,
      trashRootId: null,
      revision: 1,
      title: command.title.trim(),
      body: command.body,
      document: command.document,
      blocks: ["brief"],
      fileState: "ready",
    },
  });
  // Comes last, since a receipt for a creation that was refused would make the next try return
  // without a page.
  completeOperation(store, operation, id);
}

export function savePage(edit: Edit, command: CommandOf<"save-page">): void {
  const { state } = edit;
  const { id = "home", blocks, expectedText } = command;
  // The blocks for bookings and status are accepted only in a store that began with the travel
  // starter.
  refuseUnless(
    state.starter === "travel" || !blocks.some((block) => block === "bookings" || block === "status"),
    "invalid",
  );
  const page = pageOf(state, id);
  refuseUnless(!page.trashRootId, "invalid");
  refuseUnless(isCurrent(page, command), "conflict");
  // A second, optional guard beside the revision: a caller that sends the mark of the text it
  // started from is refused if the page's text now gives another mark.
  refuseUnless(expectedText === undefined || expectedText === textMark(page), "conflict");
  // Fields left out are not treated alike: a missing `document` clears the stored one, while
  // missing tags, flags and layout keep their values.
  updatePage(edit, page, {
    // A record names its page.
    title: page.recordBinding ? page.title : command.title.trim(),
    body: command.body,
    blocks,
    document: command.document ?? null,
    tags: command.tags ?? page.tags,
    isPrompt: command.isPrompt ?? page.isPrompt,
    isTemplate: command.isTemplate ?? page.isTemplate,
    layout: command.layout ?? page.layout,
    format: "page-json",
  });
}

/**
 * A null reference takes the binding away and passes without further checks. A page bound to a
 * library entry can't take a record as well, while binding the same record to the same page again
 * is allowed.
 */
export function bindRecord(edit: Edit, command: CommandOf<"bind-record">): void {
  const { id, reference } = command;
  const page = livePage(edit.state, command);
  refuseUnless(
    !reference || (!page.libraryBinding && !boundElsewhere(edit.state, reference, id)),
    "conflict",
  );
  updatePage(edit, page, { recordBinding: reference, format: "page-json" });
}

/**
 * Replaces the whole list of placed views. An empty list passes the check and clears the page.
 */
export function setPageViews(edit: Edit, command: CommandOf<"set-page-views">): void {
  const page = livePage(edit.state, command);
  refuseUnless(hasViews(edit.state, command.views), "invalid");
  updatePage(edit, page, { queryViews: command.views, format: "page-json" });
}

/** The user saw this revision, and the plain file still holds it. */
export const isCurrent = (page: ContentPage, command: { expectedRevision: number }): boolean =>
  page.fileState === "ready" && page.revision === command.expectedRevision;

function livePage(state: ContentSnapshot, command: { id: string; expectedRevision: number }): ContentPage {
  const page = pageOf(state, command.id);
  refuseUnless(!page.trashRootId, "missing");
  refuseUnless(isCurrent(page, command), "conflict");
  return page;
}

/**
 * Compares identities rather than reference objects, and counts pages in the trash as holders of
 * their record.
 */
function boundElsewhere({ pages }: ContentSnapshot, record: ZolReference, id: string): boolean {
  const identity = zolIdentity(record);
  return pages.some(
    (page) => page.id !== id && page.recordBinding && zolIdentity(page.recordBinding) === identity,
  );
}

/**
 * Compares ids alone, so a placed view may exist in any revision; an empty list holds trivially.
 */
const hasViews = ({ savedViews }: ContentSnapshot, placed: { id: string }[]): boolean =>
  placed.every(({ id }) => savedViews.some((view) => view.id === id));
