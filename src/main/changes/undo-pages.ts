import { nextSibling } from "@main/content/store/change-runs";
import type { PageChange } from "@shared/changes/change-proposals";
import type { ContentPage, PageEffect } from "@shared/content/types";
import { canonicalChange } from "@shared/util/canonical";
import { insist } from "./change-error";

const WRITING = ["body", "title", "document"] as const;

const isSame = (one: unknown, other: unknown) => canonicalChange([one]) === canonicalChange([other]);

/** The changes that take a group's pages back, the last first. They fail once somebody else changed the same. */
export function undoPages(effects: PageEffect[], pages: ContentPage[], nextId: () => string): PageChange[] {
  const created = new Set(effects.filter(({ before }) => !before).map(({ after }) => after.id));
  const roots = new Set<string>();

  return effects.toReversed().flatMap((effect): PageChange[] => {
    const { before, after } = effect;
    const id = nextId();
    const page = pages.find((each) => each.id === after.id);
    insist(page, "conflict");

    if (!before) {
      insist(page.revision === after.revision, "conflict");
      // A page goes to the trash with the one above it.
      if (page.parentId !== null && created.has(page.parentId)) return [];
      return [{ kind: "page", id, action: "trash", pageId: page.id, expectedRevision: page.revision }];
    }

    if (before.trashRootId !== after.trashRootId) {
      insist(page.revision === after.revision, "conflict");
      const root = after.trashRootId ?? before.trashRootId;
      if (root === null || roots.has(root)) return [];
      roots.add(root);
      return [{ kind: "page", id, action: before.trashRootId ? "trash" : "restore", pageId: root }];
    }

    insist(page.trashRootId === after.trashRootId, "conflict");
    return undoEdits({ ...effect, before }, page, pages, nextId);
  });
}

function undoEdits(
  { before, after, beforeNextId, afterNextId }: PageEffect & { before: ContentPage },
  page: ContentPage,
  pages: ContentPage[],
  nextId: () => string,
): PageChange[] {
  const undone: PageChange[] = [];
  // Each of them makes one revision.
  const target = () => ({
    kind: "page" as const,
    id: nextId(),
    pageId: page.id,
    expectedRevision: page.revision + undone.length,
  });

  const bound = before.recordBinding ?? null;
  if (!isSame(bound, after.recordBinding ?? null)) {
    insist(isSame(page.recordBinding ?? null, after.recordBinding ?? null), "conflict");
    undone.push({ ...target(), action: "bind", reference: bound });
  }

  if (before.parentId !== after.parentId || beforeNextId !== afterNextId) {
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
