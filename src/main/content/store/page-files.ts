import { isDeepStrictEqual } from "node:util";
import { WorkspaceContentError } from "@main/content/content-error";
import { contentId } from "@shared/content/content-id";
import type { ContentPage } from "@shared/content/types";
import { parseJson } from "@shared/util/json";
import { retainedBytes, retainedDigest } from "./revisions";
import { database, type StoreContext } from "./store-context";
import { type PlainFile, readStoreFile, writeStoreFile } from "./store-files";

/** A page as its plain file and its revision hold it; digests rest on the order of the keys. */
export function pageBytes(page: ContentPage): Buffer {
  if (page.format === "markdown") return Buffer.from(page.body);
  const file = {
    tags: page.tags,
    isPrompt: page.isPrompt,
    isTemplate: page.isTemplate,
    source: page.source,
    createdAt: page.createdAt,
    updatedAt: page.updatedAt,
    id: page.id,
    parentId: page.parentId,
    libraryBinding: page.libraryBinding ?? null,
    recordBinding: page.recordBinding ?? null,
    operational: page.operational ?? null,
    queryViews: page.queryViews ?? [],
    title: page.title,
    body: page.body,
    blocks: page.blocks,
    layout: page.layout,
    document: page.document,
    trashRootId: page.trashRootId,
  };
  return Buffer.from(`${JSON.stringify(file, null, 2)}\n`);
}

export function pagePath(pages: ContentPage[], id = "home"): string {
  if (!contentId(id)) throw new WorkspaceContentError("invalid");
  const isMarkdown = pages.find((page) => page.id === id)?.format === "markdown";
  return isMarkdown ? `documents/note/${id}/body.md` : `pages/${id}/page.json`;
}

/** The plain file of a changed page. One that the user changed meanwhile stays as it is; the next scan marks the page. */
export const pageFile = (store: StoreContext, before: ContentPage | null, after: ContentPage): PlainFile => ({
  path: pagePath([after], after.id),
  bytes: pageBytes(after),
  expected: before?.format === after.format ? currentDigest(store, before) : null,
});

/** That of the page's plain file, in whatever form it was last seen. */
function currentDigest(store: StoreContext, page: ContentPage): string | null {
  const saved = retainedDigest(store, page.id, page.revision);
  const seen = store.fingerprints.get(pagePath([page], page.id))?.digest;
  return seen && seen !== saved && isWrittenAnew(store, page, seen) ? seen : saved;
}

/** What was found of the plain file with that digest, since every look asks for all pages. */
const judged = new WeakMap<ContentPage, { digest: string; isSame: boolean }>();

/** Whether a plain file says what was saved, though in another form: a formatter or a checkout with other line endings wrote it. */
export function isWrittenAnew(store: StoreContext, page: ContentPage, digest: string | undefined): boolean {
  if (!digest) return false;
  const last = judged.get(page);
  if (last?.digest === digest) return last.isSame;
  const file = readStoreFile(store, pagePath([page], page.id));
  if (file?.digest !== digest) return false;
  const isSame = isDeepStrictEqual(contentOf(page, file.bytes), savedContent(store, page));
  judged.set(page, { digest, isSame });
  return isSame;
}

function savedContent(store: StoreContext, page: ContentPage): unknown {
  try {
    return contentOf(page, retainedBytes(store, page.id, page.revision));
  } catch {
    // Of a damaged revision nothing is known.
    return undefined;
  }
}

function contentOf({ format }: ContentPage, bytes: Buffer): unknown {
  const text = bytes.toString();
  return format === "markdown" ? text.replaceAll("\r\n", "\n").trimEnd() : (parseJson(text) ?? text);
}

/** For a change that was committed without its files. */
export function publishPage(store: StoreContext, before: ContentPage | null, after: ContentPage): void {
  const { path, bytes, expected } = pageFile(store, before, after);
  writeStoreFile(store, path, bytes, expected);
}

/**
 * Writes a plain file that was left behind by its page: the host was killed after the change or had no room, or another
 * one is about to write it. Such a file holds an older revision and was not touched since the change, unlike one that
 * somebody put back. Answers whether it was so.
 */
export function publishLate(
  store: StoreContext,
  page: ContentPage,
  digest: string | undefined,
  touchedAt: number,
): boolean {
  const { id, revision } = page;
  const isBehind = database(store).prepare(
    `SELECT 1 FROM revisions AS current JOIN revisions AS older USING (id)
     WHERE id = ? AND current.revision = ? AND current.at >= ? AND older.revision < current.revision AND older.digest = ?`,
  );
  if (!digest || !isBehind.get(id, revision, touchedAt, digest)) return false;
  try {
    writeStoreFile(store, pagePath([page], id), retainedBytes(store, id, revision), digest);
    return true;
  } catch {
    // Shown as a conflict until there is room.
    return false;
  }
}
