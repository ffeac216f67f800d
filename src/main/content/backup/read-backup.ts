/*
 * Turns the text of a backup into content that `restore` can write, or throws at the first thing
 * that doesn't fit. The state is upgraded and checked first, then the revisions are decoded
 * against it, and then items and pages are compared with the bytes of their current revision.
 * Notes that older stores kept as items become pages on the way. The steps build on each other, so
 * a check moved forward would read values that nothing has tested yet.
 */
import { refuseUnless, WorkspaceContentError } from "@main/content/content-error";
import { isFile, type OldItem, pageOfNote } from "@main/content/store/old-notes";
import { keepsItsPlace } from "@main/content/store/outside-edits";
import { MAX_RETAINED_BYTES } from "@main/content/store/revisions";
import { upgradeState } from "@main/content/store/upgrade-state";
import { sha256 } from "@main/util/digest";
import { strictText } from "@main/util/strict-text";
import { CONTENT_MODEL } from "@shared/content/content-model";
import { validPageTree } from "@shared/content/page-tree";
import type { ContentPage, ContentSnapshot, RevisionEntry } from "@shared/content/types";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { type BackupReceipt, type BackupRevision, parseBackup } from "./backup-file";
import { isInItsPlace, isSoundState, type SavedState } from "./check-state";

/**
 * Unlike the entry in the file, it has its bytes decoded and its format filled in.
 */
interface SavedRevision extends RevisionEntry {
  id: string;
  bytes: Buffer;
}

/** All that a store consists of, in today's form. */
export interface SavedContent {
  state: ContentSnapshot;
  revisions: SavedRevision[];
  receipts: BackupReceipt[];
}

/** Reads a backup of any version. It takes whatever a store can hold, and nothing that a store could not. */
export function readBackup(text: string): SavedContent {
  const file = parseBackup(text);
  // What the checks below refuse may have any form before them.
  const state: SavedState = upgradeState(file.state as unknown as ContentSnapshot);
  refuseUnless(isSoundState(state));
  refuseUnless(state.items.every(isInItsPlace), "path");

  const revisions = readRevisions(file.revisions, state);
  // Gaps among older revisions are accepted, but the one that an entry stands at must be there.
  const current = (entry: { id: string; revision: number }): SavedRevision => {
    const saved = revisions.get(keyOf(entry));
    refuseUnless(saved);
    return saved;
  };
  // Notes are still among the items here, so their digest and size are tested before their text
  // becomes a page.
  for (const item of state.items) refuseUnless(isBytesOf(item, current(item)));
  const notes = state.items.filter((item) => !isFile(item));
  const pages = [
    ...state.pages,
    ...notes.map((note) => pageOfNote(note, textOf(current(note).bytes), note.createdAt)),
  ];
  // `isSoundState` saw the tree without the notes, which have now added pages to it.
  refuseUnless(validPageTree(pages));
  for (const page of pages) refuseUnless(isFileOf(page, current(page)));

  const known = new Set([...pages, ...state.items].map(({ id }) => id));
  // The set drops repeats: three receipts of which two name the same operation give a size of 2,
  // and the backup is refused.
  const operations = new Set(file.receipts.map(({ operation }) => operation));
  refuseUnless(
    operations.size === file.receipts.length && file.receipts.every(({ item }) => known.has(item)),
  );
  // The notes leave the items because they are among the pages now; otherwise their ids would be
  // there twice.
  return {
    state: { ...state, pages, items: state.items.filter(isFile) },
    revisions: [...revisions.values()],
    receipts: file.receipts,
  };
}

const keyOf = ({ id, revision }: { id: string; revision: number }) => `${id}/${revision}`;

function readRevisions(saved: BackupRevision[], { pages, items }: SavedState): Map<string, SavedRevision> {
  // For each id, the highest revision it may have and the format assumed when an entry names none.
  // Bookings are left out, so a revision under a booking's id is refused.
  const owners = new Map<string, Pick<SavedRevision, "revision" | "format">>();
  for (const { id, revision } of pages) owners.set(id, { revision, format: "page-json" });
  for (const item of items) {
    owners.set(item.id, { revision: item.revision, format: isFile(item) ? "file" : "markdown" });
  }
  const revisions = new Map<string, SavedRevision>();
  let total = 0;
  for (const entry of saved) {
    const owner = owners.get(entry.id);
    refuseUnless(owner && entry.revision <= owner.revision && !revisions.has(keyOf(entry)));
    const bytes = Buffer.from(entry.bytes, "base64");
    // `Buffer.from` skips characters that aren't base64 instead of failing, so only encoding the
    // bytes again shows whether the text was exact.
    refuseUnless(
      bytes.toString("base64") === entry.bytes &&
        sha256(bytes) === entry.digest &&
        bytes.length <= CONTENT_MODEL.maxAssetBytes,
    );
    total += bytes.length;
    // Tested within the loop, so that decoding ends as soon as the sum is too large.
    refuseUnless(total <= MAX_RETAINED_BYTES, "limit");
    const format = entry.format ?? owner.format;
    // The history of a page may mix JSON and Markdown, but a file's revisions can't belong to a
    // page, nor the reverse.
    refuseUnless((format === "file") === (owner.format === "file"));
    revisions.set(keyOf(entry), { ...entry, bytes, format });
  }
  return revisions;
}

/**
 * Latin-1 gives one character for each byte, so this compares exactly the first five bytes.
 */
const isBytesOf = ({ type, digest, size }: OldItem, saved: SavedRevision): boolean =>
  digest === saved.digest &&
  size === saved.bytes.length &&
  (type !== "confirmation" || saved.bytes.toString("latin1", 0, 5) === "%PDF-");

function textOf(bytes: Buffer): string {
  try {
    return strictText(bytes);
  } catch {
    // Text that can't be decoded is reported as invalid content, whatever `strictText` threw.
    throw new WorkspaceContentError("invalid");
  }
}

/** Whether these are the bytes of the page's plain file: written by the store, or by an editor that left things out. */
function isFileOf(page: ContentPage, { bytes, format }: SavedRevision): boolean {
  // An older revision may differ in format, but the current one must have the page's own.
  if (format !== page.format) return false;
  // Not the other way round, since a text may hold half a character that no bytes stand for.
  if (format === "markdown") return Buffer.from(page.body).equals(bytes);
  const file = parseJson(bytes.toString());
  if (!isObject(file) || !keepsItsPlace(page, file)) return false;
  // A field that the file leaves out counts as null, so it passes only where the page has null as
  // well. The texts are compared, so the order of keys inside a value matters.
  const isSame = (field: "title" | "body" | "blocks" | "document") =>
    JSON.stringify(file[field] ?? null) === JSON.stringify(page[field]);
  return (
    isSame("title") &&
    isSame("body") &&
    isSame("blocks") &&
    isSame("document") &&
    (file.layout === undefined || file.layout === page.layout)
  );
}
