/*
 * Changes stored file items within a command's transaction. A command gets its item from
 * `currentItem`, which refuses an outdated one, and hands the new fields to `updateItem`, which
 * makes the next revision and notes the change in `edit.files`. The plain files aren't touched by
 * that; `removeOldFile` is for afterwards, when the new place is filled.
 */
import { rmSync } from "node:fs";
import { refuseUnless } from "@main/content/content-error";
import { storePath } from "@main/content/store/paths";
import { moveRevisionOn, retainedBytes } from "@main/content/store/revisions";
import type { StoreContext } from "@main/content/store/store-context";
import { readStoreFile } from "@main/content/store/store-files";
import type { CommandOf } from "@shared/content/content-command";
import type { ContentItem } from "@shared/content/types";
import type { Edit } from "./edit";
import { placedPath, placementOn } from "./files";

type FileCommand = CommandOf<"trash-file" | "restore-file" | "rename-file" | "place">;

export function renameFile(edit: Edit, command: CommandOf<"rename-file">): void {
  const item = currentItem(edit, command);
  refuseUnless(!item.trashed, "invalid");
  updateItem(edit, item, { name: command.name.trim() });
}

/** Into the trash or out of it; the plain file stays. */
export function trashFile(edit: Edit, command: CommandOf<"trash-file" | "restore-file">): void {
  const item = currentItem(edit, command);
  const trashed = command.type === "trash-file";
  // Trashing twice is a conflict, as is restoring what isn't in the trash.
  refuseUnless(item.trashed !== trashed, "conflict");
  updateItem(edit, item, { trashed });
}

export function placeFile(edit: Edit, command: CommandOf<"place">): void {
  const { subjectId, category } = command;
  const item = currentItem(edit, command);
  refuseUnless(!item.trashed, "conflict");
  // `placementOn` needs the content, since a booking accepts a file by its first bytes.
  const bytes = retainedBytes(edit.store, item.id, item.revision);
  const { relatedPageIds } = item;
  updateItem(edit, item, {
    ...placementOn(edit.state, subjectId, bytes),
    subjectId,
    // Else it would still be there after its next move.
    ...(relatedPageIds && { relatedPageIds: relatedPageIds.filter((id) => id !== subjectId) }),
    state: "placed",
    ...(category && { category }),
  });
}

function currentItem({ state }: Edit, { id, expectedRevision }: FileCommand): ContentItem {
  const item = state.items.find((entry) => entry.id === id && entry.kind === "asset");
  refuseUnless(item, "missing");
  // A file that is missing or in conflict must be settled before a command can change it.
  refuseUnless(item.revision === expectedRevision && item.fileState === "ready", "conflict");
  return item;
}

function updateItem(edit: Edit, before: ContentItem, fields: Partial<ContentItem>): void {
  const { store, state } = edit;
  // Read under the old revision, before `moveRevisionOn` is called for it.
  const bytes = retainedBytes(store, before.id, before.revision);
  const after = { ...before, ...fields, revision: before.revision + 1, updatedAt: store.now() };
  // Even a rename moves a placed file, from `assets/file/a/3/x.pdf` to `assets/file/a/4/x.pdf`.
  // The last part comes from the old path, not from the new name. An inbox item keeps its path.
  if (after.state === "placed") after.path = placedPath(after.type, after.id, after.revision, before.path);
  moveRevisionOn(store, before.id, before.revision);
  // Compares by identity, so `before` has to be the object from `state.items` and not a copy.
  state.items = state.items.map((item) => (item === before ? after : item));
  edit.files.push({ before, after, bytes });
}

/** For a file that has its new place. What was edited outside meanwhile stays where it is. */
export function removeOldFile(store: StoreContext, { path, digest }: ContentItem): void {
  // If no file is there, the digests differ and nothing is removed.
  if (readStoreFile(store, path)?.digest === digest) rmSync(storePath(store, path));
}
