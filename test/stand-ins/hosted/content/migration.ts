/*
 * Copies chosen pages and files from the JSON backup of one store into another. New ids are
 * derived from the old ones, so links and parents can be translated before their targets exist.
 * Pages are created first, each after its parent, and files follow with their bytes and any
 * extracted text.
 */
import { randomUUID } from "node:crypto";
import { WorkspaceContentError } from "@main/content/content-error";
import { shortDigest } from "@main/util/digest";
import type { PageDocument } from "@shared/content/page-document";
import type { ContentSnapshot } from "@shared/content/types";
import type { Content } from "./content-stores";
import { keepText } from "./file-texts";

/** What is read of the backup of a local store. */
interface Source {
  state: ContentSnapshot;
  revisions: { id: string; revision: number; bytes: string }[];
  extractedFiles?: { id: string; digest: string; text: string }[];
}

/** Takes the chosen pages and files of another store. Pages keep their place under each other. */
export function importContent(content: Content, backup: string, ids: string[], revision: number) {
  const { store, authorityId } = content;
  // Compared before the first write, so a store that has moved on since the caller looked is left
  // untouched.
  if (store.snapshot().revision !== revision) throw new WorkspaceContentError("conflict");
  const { state, revisions, extractedFiles = [] }: Source = JSON.parse(backup);
  // The source workspace is part of the digest, so equal ids from two sources stay apart, while
  // the same page gets the same id each time.
  const newId = (id: string) => `imported-${shortDigest(`${state.contentWorkspaceId}/${id}`)}`;
  const placeOf = (id: string | null) => (id !== null && ids.includes(id) ? newId(id) : null);

  /** Links between what moves lead on to it in its new place. */
  const target = store.snapshot().contentWorkspaceId;
  // The reviver sees each value of the document, however deep. `Object()` allows null and plain
  // values to be destructured, and a null document comes back as null.
  const document = (stored: PageDocument | null): PageDocument | null =>
    JSON.parse(JSON.stringify(stored), (_key, value) => {
      const { workspaceId, itemId } = Object(value);
      const moves = workspaceId === state.contentWorkspaceId && ids.includes(itemId);
      return moves ? { ...value, workspaceId: target, itemId: newId(itemId) } : value;
    });
  // The closing "?" belongs to the address searched for: it keeps the id "a1" from matching inside
  // a link to "a12".
  const body = (stored: string) =>
    ids.reduce((text, id) => {
      const address = (...parts: unknown[]) => `oru-content://reference/${parts.join("/")}?`;
      return text.replaceAll(address(state.contentWorkspaceId, id), address(target, newId(id)));
    }, stored);

  // A page stands behind its parent, wherever the list has it.
  const waiting = state.pages.filter(({ id }) => ids.includes(id));
  // A page is held back only while its parent is still waiting. A parent that wasn't chosen never
  // waits, and `placeOf` turns it into null, so such a page moves to the top.
  const isReady = (parentId: string | null) => !waiting.some(({ id }) => id === parentId);
  while (waiting.length > 0) {
    // For the list [child, parent] this first finds 1, the parent, and then the child. Should
    // parents form a ring, nothing is ready and the result is -1; the first page is then taken, so
    // the loop still ends.
    const at = waiting.findIndex(({ parentId }) => isReady(parentId));
    const [page] = waiting.splice(Math.max(at, 0), 1);
    const { id, parentId, title, tags, isPrompt, isTemplate } = page!;
    const place = { id: newId(id), parentId: placeOf(parentId) };
    const text = { title, body: body(page!.body), document: document(page!.document) };
    store.command({ type: "create-page", ...place, ...text, tags, isPrompt, isTemplate });
  }

  for (const { id, name, subjectId, revision: current } of state.items.filter((item) =>
    ids.includes(item.id),
  )) {
    // The backup may hold several revisions of a file; the one that the item names as its current
    // is taken.
    const kept = revisions.find((each) => each.id === id && each.revision === current);
    if (!kept) throw new WorkspaceContentError("missing");
    store.ingest(newId(id), name, Buffer.from(kept.bytes, "base64"), "asset", placeOf(subjectId));
    const text = extractedFiles.find((file) => file.id === id)?.text;
    const created = store.snapshot().items.at(-1);
    if (text !== undefined && created) keepText(content, created.id, text);
  }
  return {
    id: randomUUID(),
    ids,
    revisions: ids.length,
    sourceAuthority: state.contentWorkspaceId,
    targetAuthority: authorityId,
  };
}
