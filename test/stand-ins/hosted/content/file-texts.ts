/*
 * Keeps and finds the texts of files, and shapes items for replies. A text that came with a file
 * is held in the state under the item's id; without one, plain text files are decoded from their
 * own bytes. Search goes through the same lookup, and both intake and snapshots use the same
 * description of an item.
 */
import type { FileIntake } from "@main/content/commands/files";
import { WorkspaceContentError } from "@main/content/content-error";
import type { ContentItem, ContentSnapshot } from "@shared/content/types";
import type { Content } from "./content-stores";

const MIME_TYPES: Record<string, string> = {
  pdf: "application/pdf",
  png: "image/png",
  jpg: "image/jpeg",
  txt: "text/plain",
};

/**
 * "Scan.PDF" gives "pdf"; a name without a dot gives the whole name in lower case.
 */
const extensionOf = (name: string) => name.split(".").at(-1)!.toLowerCase();

export const keepText = ({ state }: Content, itemId: string, text: string): void =>
  state.set("text", itemId, text);

/** The text that came with the file, or the file itself where it is one. */
export function textOf({ state, store }: Content, id: string): string | null {
  const item = store.snapshot().items.find((each) => each.id === id && !each.trashed);
  if (!item) return null;
  // An empty kept text is an answer as well; only undefined leads on to the file's own bytes.
  const kept = state.get<string>("text", id);
  if (kept !== undefined) return kept;
  if (!/^(txt|md|csv)$/.test(extensionOf(item.name))) return null;
  return Buffer.from(store.original(id).contentBase64, "base64").toString();
}

export function searchTexts(content: Content, query: string): string[] {
  // A blank query becomes the empty string, which is included in any text, so it finds all items
  // of the snapshot.
  const wanted = query.trim().toLowerCase();
  const found = content.store
    .snapshot()
    .items.filter(({ id, name }) => `${name}\n${textOf(content, id) ?? ""}`.toLowerCase().includes(wanted));
  return found.map(({ id }) => id);
}

/** Every file is indexed as it arrives, so there is nothing left to do. */
export function reindex({ store }: Content, id: string): void {
  if (!store.snapshot().items.some((item) => item.id === id)) throw new WorkspaceContentError("missing");
}

export function fileDocument(content: Content, operationId: string, input: FileIntake): ContentItem {
  const item = content.store.fileIntake(operationId, input);
  // Null means that no text came with the file, and then `textOf` falls back on the file itself.
  if (input.text !== null) keepText(content, item.id, input.text);
  return describeItem(item);
}

/** What a hosted store says of its files beyond a local one. */
const describeItem = (item: ContentItem): ContentItem => ({
  ...item,
  indexState: "ready",
  original: {
    id: item.id,
    name: item.name,
    mime: MIME_TYPES[extensionOf(item.name)] ?? "application/octet-stream",
  },
});

export const describeSnapshot = (snapshot: ContentSnapshot): ContentSnapshot => ({
  ...snapshot,
  items: snapshot.items.map(describeItem),
});
