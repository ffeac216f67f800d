import type { Stats } from "node:fs";
import { WorkspaceContentError } from "@main/content/content-error";
import { strictText } from "@main/util/strict-text";
import { type CommandOf, validContentCommand } from "@shared/content/content-command";
import type { ContentPage, ContentSnapshot, FileState } from "@shared/content/types";
import { isObject } from "@shared/util/guards";
import { expectRevision } from "./expected";
import { migrationArchive } from "./migration-archive";
import { isWrittenAnew, pagePath, publishLate } from "./page-files";
import { createStatusLookup } from "./paths";
import { retain, retainedBytes, retainedDigest } from "./revisions";
import { noteFindings, readState } from "./state";
import type { StoreContext } from "./store-context";
import { readStoreFile, writeStoreFile } from "./store-files";
import { transaction } from "./transaction";

const MAX_OUTSIDE_BYTES = 2_000_000;

/** Marks every page and file item, or those with the given ids, whose plain file was changed, removed or put back since the last look. */
export function scan(store: StoreContext, ids?: ReadonlySet<string>): void {
  if (migrationArchive(store)) return;
  const state = readState(store);
  if (!state.initialized) return;
  const { pages, items } = withFileStates(store, state, ids);
  const isSettled =
    pages.every((page, index) => page === state.pages[index]) &&
    items.every((item, index) => item === state.items[index]);
  if (!isSettled) noteFindings(store, { pages, items });
}

/** The same pages and items, but for those whose plain file is in another state now. */
function withFileStates(
  store: StoreContext,
  { pages, items }: Pick<ContentSnapshot, "pages" | "items">,
  ids?: ReadonlySet<string>,
) {
  const statusOf = createStatusLookup(store);
  const update = <Entry extends { id: string; fileState: FileState }>(
    entry: Entry,
    path: string,
    isSaved: (digest: string | undefined, status: Stats) => boolean,
  ) => {
    if (ids && !ids.has(entry.id)) return entry;
    const status = statusOf(path);
    const found = status && isSaved(digestOf(store, path, status), status) ? "ready" : "conflict";
    const fileState = status ? found : "missing";
    return fileState === entry.fileState ? entry : { ...entry, fileState };
  };
  return {
    pages: pages.map((page) =>
      update(
        page,
        pagePath([page], page.id),
        (digest, { mtimeMs, ctimeMs }) =>
          digest === savedDigest(store, page) ||
          isWrittenAnew(store, page, digest) ||
          publishLate(store, page, digest, Math.max(mtimeMs, ctimeMs)),
      ),
    ),
    items: items.map((item) => update(item, item.path, (digest) => digest === item.digest)),
  };
}

/** By the page as one revision has it, since every look asks for all of them. */
const savedDigests = new WeakMap<ContentPage, string | null>();

function savedDigest(store: StoreContext, page: ContentPage): string | null {
  const digest = savedDigests.get(page) ?? retainedDigest(store, page.id, page.revision);
  savedDigests.set(page, digest);
  return digest;
}

/** Reads a file only when its status says that it may have changed. */
function digestOf(store: StoreContext, path: string, status: Stats): string | undefined {
  const key = [status.ino, status.size, status.mtimeMs, status.ctimeMs].join(":");
  const seen = store.fingerprints.get(path);
  if (seen?.key === key) return seen.digest;
  const digest = readStoreFile(store, path)?.digest;
  if (digest) store.fingerprints.set(path, { key, digest });
  return digest;
}

/** Settles a difference between a plain file and the store, as long as the file is the one that the user saw. */
export function reconcile(store: StoreContext, command: CommandOf<"reconcile">): void {
  const { id, expectedRevision, action, diskDigest } = command;
  const { pages, items } = readState(store);
  const page = pages.find((entry) => entry.id === id);
  const item = items.find((entry) => entry.id === id);
  const entry = item ?? page;
  if (!entry) throw new WorkspaceContentError("missing");
  const path = item?.path ?? pagePath(pages, id);
  expectRevision(entry.revision, expectedRevision);
  const file = readStoreFile(store, path);
  if ((file?.digest ?? null) !== diskDigest) throw new WorkspaceContentError("conflict");

  if (action === "restore-saved") {
    const saved = retainedBytes(store, id, entry.revision);
    if (!writeStoreFile(store, path, saved, diskDigest)) throw new WorkspaceContentError("conflict");
  } else {
    // The store alone names and places files, so it takes no outside version of one.
    if (!file || item) throw new WorkspaceContentError("invalid");
    acceptOutside(store, id, entry.revision, file.bytes);
  }
  scan(store);
}

/** Takes the plain file of a page, exactly as it is, for the page's next revision. */
function acceptOutside(store: StoreContext, id: string, revision: number, bytes: Uint8Array): void {
  if (bytes.length > MAX_OUTSIDE_BYTES) throw new WorkspaceContentError("limit");
  transaction(store, "external-edit", (state) => {
    const page = state.pages.find((entry) => entry.id === id);
    if (!page) throw new WorkspaceContentError("missing");
    expectRevision(page.revision, revision);
    const { title, body, blocks, document, layout } = readOutsidePage(page, bytes);
    const needsTravel = blocks.includes("bookings") || blocks.includes("status");
    if (needsTravel && state.starter === "blank") throw new WorkspaceContentError("invalid");
    const after: ContentPage = {
      ...page,
      title,
      body,
      blocks,
      document: document ?? null,
      ...(layout && { layout }),
      revision: revision + 1,
      updatedAt: store.now(),
    };
    state.pages = state.pages.map((entry) => (entry === page ? after : entry));
    retain(store, id, after.revision, bytes, "external", page.format);
  });
}

function readOutsidePage(page: ContentPage, bytes: Uint8Array): CommandOf<"save-page"> {
  const file = parseOutsidePage(page, bytes);
  const command: unknown = { ...file, type: "save-page", id: page.id, expectedRevision: page.revision };
  if (file && keepsItsPlace(page, file) && validContentCommand(command) && command.type === "save-page") {
    return command;
  }
  throw new WorkspaceContentError("invalid");
}

function parseOutsidePage(page: ContentPage, bytes: Uint8Array): Record<string, unknown> | undefined {
  try {
    const text = strictText(bytes);
    const file = page.format === "markdown" ? { ...page, body: text, document: null } : JSON.parse(text);
    return isObject(file) ? file : undefined;
  } catch {
    return undefined;
  }
}

/** An editor may change what a page says, not where it hangs or what it is bound to. */
export function keepsItsPlace(page: ContentPage, file: Record<string, unknown>): boolean {
  const isSame = (field: keyof ContentPage, whenAbsent: unknown) =>
    JSON.stringify(file[field] ?? whenAbsent) === JSON.stringify(page[field] ?? whenAbsent);
  return (
    (file.id === undefined || file.id === page.id) &&
    (file.parentId === undefined || file.parentId === page.parentId) &&
    isSame("trashRootId", null) &&
    isSame("libraryBinding", null) &&
    isSame("operational", null) &&
    isSame("recordBinding", null) &&
    isSame("queryViews", [])
  );
}
