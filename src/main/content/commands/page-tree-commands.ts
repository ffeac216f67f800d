import { refuseUnless } from "@main/content/content-error";
import type { CommandOf } from "@shared/content/content-command";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type Edit, pageOf, updatePage } from "./edit";
import { isCurrent } from "./page-commands";

export function movePage(edit: Edit, command: CommandOf<"move-page">): void {
  const { state } = edit;
  const { id, parentId, beforeId } = command;
  const page = pageOf(state, id);
  refuseUnless(!page.trashRootId, "invalid");
  refuseUnless(isCurrent(page, command), "conflict");
  const others = state.pages.filter((entry) => entry !== page);
  const sibling = others.findIndex(
    (entry) => entry.id === beforeId && entry.parentId === parentId && !entry.trashRootId,
  );
  refuseUnless(beforeId === null || sibling >= 0, "invalid");

  state.pages = others.toSpliced(beforeId === null ? others.length : sibling, 0, page);
  // The transaction refuses a tree that this move would break.
  updatePage(edit, page, { parentId });
}

type TrashCommand = CommandOf<"trash-page" | "restore-page">;

export function trashPage(edit: Edit, command: TrashCommand): void {
  const root = pageOf(edit.state, command.id);
  refuseUnless(!root.trashRootId, "conflict");
  const inside = subtree(edit.state.pages, root.id);
  for (const page of expectedPages(edit.state, command, ({ id }) => inside.has(id))) {
    updatePage(edit, page, { trashRootId: root.id });
  }
}

export function restorePage(edit: Edit, command: TrashCommand): void {
  const { state } = edit;
  const root = pageOf(state, command.id);
  refuseUnless(root.trashRootId === root.id, "conflict");
  const parentInTrash = state.pages.some((page) => page.id === root.parentId && page.trashRootId);
  for (const page of expectedPages(state, command, ({ trashRootId }) => trashRootId === root.id)) {
    updatePage(edit, page, {
      trashRootId: null,
      ...(page === root && parentInTrash && { parentId: null }),
    });
  }
}

/** The affected pages, provided that they are exactly those that the user saw. */
function expectedPages(
  { pages }: ContentSnapshot,
  command: TrashCommand,
  isAffected: (page: ContentPage) => boolean,
): ContentPage[] {
  const affected = pages.filter(isAffected);
  const expected = new Map(command.expectedPages.map(({ id, revision }) => [id, revision]));
  refuseUnless(
    expected.size === affected.length &&
      affected.every((page) => expected.get(page.id) === page.revision && page.fileState === "ready"),
    "conflict",
  );
  return affected;
}

/** The page and all below it that is not in the trash; a child may stand before its parent in the list. */
export function subtree(pages: ContentPage[], rootId: string): Set<string> {
  const inside = new Set([rootId]);
  // A set also visits what is added while it is walked.
  for (const id of inside) {
    for (const page of pages) if (page.parentId === id && !page.trashRootId) inside.add(page.id);
  }
  return inside;
}
