/*
 * Takes files into the store, finds them again and decides where they lie. `ingest` makes a new
 * item with its first revision; `fileIntake` calls it when the bytes aren't there yet and then
 * files the item onto a page in a second transaction. Both steps are recorded as operations of
 * their own, so a call that got only halfway can be repeated. The path functions also serve the
 * file commands and the check of backups, so another form of path would make existing backups fail
 * that check.
 */
import { randomUUID } from "node:crypto";
import { refuseUnless, WorkspaceContentError } from "@main/content/content-error";
import { openExisting } from "@main/content/store/database";
import { MAX_ITEMS } from "@main/content/store/limits";
import { storePath } from "@main/content/store/paths";
import { publish } from "@main/content/store/publish";
import { receiptFor } from "@main/content/store/receipts";
import { moveRevisionOn, retain, retainedBytes } from "@main/content/store/revisions";
import { readState, snapshotOf } from "@main/content/store/state";
import type { StoreContext } from "@main/content/store/store-context";
import { transaction } from "@main/content/store/transaction";
import { sha256 } from "@main/util/digest";
import { contentId } from "@shared/content/content-id";
import { CONTENT_MODEL, type FileCategory } from "@shared/content/content-model";
import type { ContentItem, ContentSnapshot } from "@shared/content/types";
import { isLivePage } from "./edit";
import { completeOperation, isRepeated } from "./operations";

/**
 * Counted on the name as it was given, before it is trimmed.
 */
const MAX_NAME_LENGTH = 180;

/** A document that the intake of files puts onto a page. */
export interface FileIntake {
  /**
   * The name to show. It isn't taken over when `reuse` is set.
   */
  name: string;
  /**
   * Names the plain file if the bytes are new to the store.
   */
  originalName: string;
  /** Text and type are kept by the intake's own index, not here. */
  text: string | null;
  mime: string;
  bytes: Uint8Array;
  pageId: string;
  category: FileCategory;
  /** The same bytes may already be here; then that item is filed again. */
  reuse: boolean;
}

/** Takes a file into the inbox, or onto a page or booking. */
export function ingest(
  store: StoreContext,
  operationId: string,
  name: string,
  bytes: Uint8Array,
  kind: "asset",
  subjectId: string | null,
): void {
  refuseUnless(
    contentId(operationId) &&
      name.trim() !== "" &&
      name.length <= MAX_NAME_LENGTH &&
      bytes.length <= CONTENT_MODEL.maxAssetBytes,
    "limit",
  );
  // The digest stands for the bytes in the operation's input, which stays short and still differs
  // when the bytes do.
  const digest = sha256(bytes);
  const operation = { name: operationId, input: JSON.stringify({ name, kind, subjectId, bytes: digest }) };
  const id = randomUUID();
  publish(store, "intake", (state) => {
    // Asked before the limits, so that repeating a finished intake succeeds even when the store is
    // full by now.
    if (isRepeated(store, operation)) return [];
    refuseUnless(state.initialized, "missing");
    refuseUnless(state.items.length < MAX_ITEMS, "limit");
    const placement = placementOn(state, subjectId, bytes);
    const now = store.now();
    const item: ContentItem = {
      id,
      revision: 1,
      name: name.trim(),
      kind,
      ...placement,
      category: placement.type === "confirmation" ? "confirmation" : "other",
      subjectId,
      state: subjectId === null ? "inbox" : "placed",
      path: subjectId === null ? inboxPath(id, name) : placedPath(placement.type, id, 1, name),
      digest,
      size: bytes.length,
      createdAt: now,
      updatedAt: now,
      trashed: false,
      fileState: "ready",
    };
    state.items.push(item);
    retain(store, id, 1, bytes, "user", "file");
    completeOperation(store, operation, id);
    return [{ path: item.path, bytes, expected: null }];
  });
}

/** Files a document onto a page; answers the item, also when the same was asked before. */
export function fileIntake(store: StoreContext, operationId: string, input: FileIntake): ContentItem {
  openExisting(store);
  const digest = sha256(input.bytes);
  // A function, because it must look again after `ingest` has added the item. Items in the trash
  // don't count, so their bytes can come in anew.
  const sameBytes = () => readState(store).items.find((item) => item.digest === digest && !item.trashed);
  // A receipt means that the first step was done by an earlier call, so only the filing below
  // remains.
  if (!receiptFor(store, operationId)) {
    const known = sameBytes();
    refuseUnless(!known || input.reuse, "conflict");
    if (!known) ingest(store, operationId, input.originalName, input.bytes, "asset", input.pageId);
  }
  // When a known item is reused, `ingest` didn't run and there is no receipt; the item is then
  // found by its bytes.
  const id = receiptFor(store, operationId)?.item ?? sameBytes()?.id;
  refuseUnless(id, "missing");

  // Has its own name because `ingest` has already used the plain `operationId`.
  const operation = { name: `${operationId}-file`, input: JSON.stringify({ ...input, bytes: digest }) };
  transaction(store, "file-document", (state) => {
    if (isRepeated(store, operation)) return;
    refuseUnless(isLivePage(state, input.pageId), "missing");
    const item = state.items.find((entry) => entry.id === id);
    // The item was found outside this transaction and may have been changed or trashed since.
    refuseUnless(item && !item.trashed && item.fileState === "ready" && item.digest === digest, "conflict");
    // The item keeps its first subject: one that belongs to p1 and is filed onto p2 gets p2 as a
    // related page. The set keeps a page from being listed twice.
    if (item.subjectId !== input.pageId) {
      item.relatedPageIds = [...new Set([...(item.relatedPageIds ?? []), input.pageId])];
    }
    if (!input.reuse) {
      item.name = input.name;
      item.category = input.category;
      item.originalName ??= input.originalName;
    }
    // Called with the old revision, so it must come before the increase. The path stays as it is
    // and may therefore name an earlier revision, which `isInItsPlace` allows.
    moveRevisionOn(store, id, item.revision);
    item.revision += 1;
    item.updatedAt = store.now();
    completeOperation(store, operation, id);
  });
  return itemOf(snapshotOf(store), id);
}

/** A file as the user had it. */
export function originalOf(
  store: StoreContext,
  id: string,
): { name: string; contentBase64: string; digest: string } {
  const { name, digest, revision, trashed } = itemOf(readState(store), id);
  // A file in the trash is answered as if it weren't there.
  refuseUnless(!trashed, "missing");
  return { name, contentBase64: retainedBytes(store, id, revision).toString("base64"), digest };
}

/** Where the plain file of an item lies. */
export const openPath = (store: StoreContext, id: string): string =>
  storePath(store, itemOf(readState(store), id).path);

function itemOf({ items }: ContentSnapshot, id: string): ContentItem {
  const item = items.find((entry) => entry.id === id);
  if (!item) throw new WorkspaceContentError("missing");
  return item;
}

/** What a file is on the page or booking that it is to belong to. A booking takes only confirmations in PDF. */
export function placementOn(
  state: ContentSnapshot,
  subjectId: string | null,
  bytes: Uint8Array,
): Pick<ContentItem, "type"> {
  // A null subject is no booking and passes as a plain file, which is the case of the inbox. A
  // page in the trash is refused.
  if (!state.bookings.some(({ id }) => id === subjectId)) {
    refuseUnless(subjectId === null || isLivePage(state, subjectId), "invalid");
    return { type: "file" };
  }
  // A file shorter than five bytes simply doesn't match and is refused.
  refuseUnless(Buffer.from(bytes.subarray(0, 5)).toString("latin1") === "%PDF-", "invalid");
  return { type: "confirmation" };
}

/** `path` is any path or name that ends in the file's own name. */
export const inboxPath = (id: string, path: string): string => `inbox/${id}/${fileName(path)}`;

/**
 * With the revision as a folder, the old and the new file can lie side by side until
 * `removeOldFile` takes the old one away.
 */
export const placedPath = (type: ContentItem["type"], id: string, revision: number, path: string): string =>
  `assets/${type}/${id}/${revision}/${fileName(path)}`;

function fileName(path: string): string {
  // Backslashes count as separators as well, so `C:\docs\Bill 1.pdf` gives `Bill 1.pdf`, which the
  // next step turns into `Bill_1.pdf`.
  const last = path.replaceAll("\\", "/").split("/").at(-1) ?? "";
  const safe = last.replace(/[^A-Za-z0-9._-]/g, "_");
  // An empty name, or one made of dots such as `..`, would point to a folder instead of a file.
  return /^\.*$/.test(safe) ? "file" : safe;
}
