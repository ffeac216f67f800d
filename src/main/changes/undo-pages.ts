import { nextSibling } from "@main/content/store/change-runs";
import type { PageChange } from "@shared/changes/change-proposals";
import type { ChangeRun, ContentPage, PageEffect } from "@shared/content/types";
import { canonicalChange } from "@shared/util/canonical";
import { insist } from "./change-error";

interface Undo {
  /** The pages as they are now. */
  pages: ContentPage[];
  /** The ids of those that the run moved. */
  moved: Set<string>;
  nextId(): string;
}

const WRITING = ["body", "title", "document"] as const;

const isSame = (one: unknown, other: unknown) => canonicalChange([one]) === canonicalChange([other]);

/** The changes that take a group's pages back. They fail once somebody else changed the same. */
export function undoPages(
  { commands, effects }: ChangeRun,
  pages: ContentPage[],
  nextId: () => string,
): PageChange[] {
  const moves = commands.filter(({ type }) => type === "move-page") as { id: string }[];
  const undo: Undo = { pages, moved: new Set(moves.map(({ id }) => id)), nextId };
  const created = new Set(effects.filter(({ before }) => !before).map(({ after }) => after.id));
  const toRestore = new Set<string>();
  const toTrash = new Map<string, { expectedRevision?: number }>();
  const edits: PageChange[] = [];

  for (const effect of inPlacingOrder(effects, undo)) {
    const { before, after } = effect;
    const page = pages.find(({ id }) => id === after.id);
    insist(page && page.trashRootId === after.trashRootId, "conflict");
    const { revision: expectedRevision, parentId } = page;
    const isInSameTrash = before?.trashRootId === after.trashRootId;
    insist(isInSameTrash || expectedRevision === after.revision, "conflict");

    if (before) {
      edits.push(...undoEdits({ ...effect, before }, page, undo));
      if (isInSameTrash) continue;
      if (after.trashRootId) toRestore.add(after.trashRootId);
      else if (before.trashRootId) toTrash.set(before.trashRootId, {});
    } else if (parentId === null || !created.has(parentId)) {
      // A page goes to the trash with the one above it.
      toTrash.set(page.id, { expectedRevision });
    }
  }

  const change = { kind: "page" as const };
  return [
    ...[...toRestore].map((pageId) => ({ ...change, id: nextId(), action: "restore" as const, pageId })),
    // While they are out of the trash: nothing in it can be changed.
    ...edits,
    ...[...toTrash].map(([pageId, expected]) => ({
      ...change,
      id: nextId(),
      action: "trash" as const,
      pageId,
      ...expected,
    })),
  ];
}

/** A moved page finds its place again once the pages above it and the next one beside it have theirs. */
function inPlacingOrder(effects: PageEffect[], { pages, moved }: Undo): PageEffect[] {
  const byId = new Map(effects.map((effect) => [effect.after.id, effect]));
  const seen = new Set<string>();
  const ordered: PageEffect[] = [];
  function place(id: string | null | undefined): void {
    if (!id || seen.has(id)) return;
    seen.add(id);
    const effect = byId.get(id);
    place((effect?.before ?? pages.find((page) => page.id === id))?.parentId);
    if (moved.has(id)) place(effect?.beforeNextId);
    if (effect) ordered.push(effect);
  }
  for (const id of byId.keys()) place(id);
  return ordered;
}

function undoEdits(
  { before, after, beforeNextId, afterNextId }: PageEffect & { before: ContentPage },
  page: ContentPage,
  { pages, moved, nextId }: Undo,
): PageChange[] {
  const undone: PageChange[] = [];
  // Each of them makes one revision, as bringing the page back from the trash does.
  const revision = page.revision + (page.trashRootId && !before.trashRootId ? 1 : 0);
  const target = () => ({
    kind: "page" as const,
    id: nextId(),
    pageId: page.id,
    expectedRevision: revision + undone.length,
  });

  const bound = before.recordBinding ?? null;
  if (!isSame(bound, after.recordBinding ?? null)) {
    insist(isSame(page.recordBinding ?? null, after.recordBinding ?? null), "conflict");
    undone.push({ ...target(), action: "bind", reference: bound });
  }

  const hasOtherPlace = before.parentId !== after.parentId || beforeNextId !== afterNextId;
  if (moved.has(page.id) && hasOtherPlace) {
    insist(page.parentId === after.parentId && nextSibling(pages, page) === afterNextId, "conflict");
    undone.push({ ...target(), action: "move", parentId: before.parentId, beforeId: beforeNextId });
  }

  const rewritten = WRITING.filter((key) => !isSame(before[key], after[key]));
  insist(
    rewritten.every((key) => isSame(page[key], after[key])),
    "conflict",
  );
  if (rewritten.length > 0) {
    const writing = Object.fromEntries(rewritten.map((key) => [key, before[key]]));
    // Alone, the text would take the place of the document.
    const kept = rewritten.includes("body") ? { document: page.document } : {};
    undone.push({ ...target(), action: "update", ...kept, ...writing });
  }
  return undone;
}
