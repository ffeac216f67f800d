/*
 * Reads one revision of a page or file item together with what its plain file holds at present,
 * and lists the revisions of an item. Content comes from the retained bytes, while the disk fields
 * come from the file at the item's current path, so the two may differ. A revision with no
 * recorded format counts as `page-json` in both the single read and the history.
 */
import { refuseUnless, WorkspaceContentError } from "@main/content/content-error";
import { pagePath } from "@main/content/store/page-files";
import { keptRevision, retainedBytes } from "@main/content/store/revisions";
import { readState } from "@main/content/store/state";
import type { StoreContext } from "@main/content/store/store-context";
import { readStoreFile } from "@main/content/store/store-files";
import { strictText } from "@main/util/strict-text";
import { contentId } from "@shared/content/content-id";
import type { ContentReadResult, RevisionEntry } from "@shared/content/types";

/**
 * Exactly this many bytes are still shown as text; one more gives null.
 */
const MAX_TEXT_BYTES = 100_000;
const MAX_HISTORY = 100;
const TEXT_FILE = /\.(txt|md|markdown|csv|json|ya?ml|log)$/i;

/** A page or file item at one revision, and what its plain file holds now. */
export function readItem(store: StoreContext, id: string, revision?: number): ContentReadResult {
  // A revision of 0, 1.5 or beyond the safe integers is refused before the store is read.
  refuseUnless(
    contentId(id) && (revision === undefined || (Number.isSafeInteger(revision) && revision >= 1)),
    "invalid",
  );
  const { pages, items } = readState(store);
  const item = items.find((entry) => entry.id === id);
  if (item) {
    const bytes = retainedBytes(store, id, keptRevision(store, id, revision ?? item.revision));
    const mime = pictureType(bytes);
    // A picture has no text body and comes as a data URL. A file that is neither a picture nor
    // readable text has a null body and no URL.
    return {
      format: "file",
      body: mime ? null : textOf(item.path, bytes),
      diskBody: null,
      diskDigest: readStoreFile(store, item.path)?.digest ?? null,
      ...(mime && { imageDataUrl: `data:${mime};base64,${bytes.toString("base64")}` }),
    };
  }
  const page = pages.find((entry) => entry.id === id);
  if (!page) throw new WorkspaceContentError("missing");
  const wanted = revision ?? page.revision;
  const bytes = retainedBytes(store, id, wanted);
  // Found by the page's present path even when an old revision is wanted, so `diskBody` is never
  // the file as it was back then.
  const file = readStoreFile(store, pagePath(pages, id));
  return {
    format: formatOf(store, id, wanted),
    body: bytes.toString("utf8"),
    diskBody: file?.bytes.toString("utf8") ?? null,
    diskDigest: file?.digest ?? null,
  };
}

/** The newest revisions of a page or file item, newest first. */
export function history(store: StoreContext, id: string): RevisionEntry[] {
  // A store without an open database is refused in the same way as a malformed id.
  refuseUnless(contentId(id) && store.db, "invalid");
  return store.db
    .prepare<[string, number], RevisionEntry>(
      `SELECT revision, at, source, digest, coalesce(format, 'page-json') AS format
       FROM revisions LEFT JOIN revision_formats USING (id, revision)
       WHERE id = ? ORDER BY revision DESC LIMIT ?`,
    )
    .all(id, MAX_HISTORY);
}

function formatOf(store: StoreContext, id: string, revision: number): ContentReadResult["format"] {
  const row = store.db
    ?.prepare<[string, number], Pick<ContentReadResult, "format">>(
      "SELECT format FROM revision_formats WHERE id = ? AND revision = ?",
    )
    .get(id, revision);
  // Also the answer without a database, where the optional call leaves `row` undefined.
  return row?.format ?? "page-json";
}

/** By the first bytes, whatever the file is called. */
function pictureType(bytes: Buffer): string | undefined {
  // Latin-1 turns each byte into one character, so signatures compare as strings. Twelve bytes are
  // needed for WebP: `RIFF` in the first four, a size in the next four, `WEBP` in the last four.
  const begin = bytes.toString("latin1", 0, 12);
  if (begin.startsWith("\x89PNG\r\n\x1a\n")) return "image/png";
  if (begin.startsWith("\xff\xd8\xff")) return "image/jpeg";
  if (begin.startsWith("RIFF") && begin.endsWith("WEBP")) return "image/webp";
  return undefined;
}

function textOf(path: string, bytes: Buffer): string | null {
  // The size is tested before decoding, so a large file costs no conversion.
  if (bytes.length > MAX_TEXT_BYTES || !TEXT_FILE.test(path)) return null;
  try {
    return strictText(bytes);
  } catch {
    // Bytes that can't be decoded make the body null instead of failing the whole read.
    return null;
  }
}
