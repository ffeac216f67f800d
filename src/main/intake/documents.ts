// The texts of documents that were filed on pages: a hosted store keeps them itself, for a local one intake does.

import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import { ensure } from "@main/records/zol-read-error";
import { placeOfAlikeFile } from "@shared/content/page-files";
import type { ContentItem } from "@shared/content/types";
import type { PageFile } from "@shared/intake/channels";
import { MAX_INTAKE_SEARCH_LENGTH } from "@shared/intake/file-intake";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { isString } from "@shared/util/guards";
import { matchesTokens } from "@shared/util/token-search";
import { type IntakeServices, isShared, openIntake, privateStore } from "./intake-services";

const MAX_EXCERPT_LENGTH = 240;
const MAX_FILES = 100;
/**
 * Bounds the file texts that are read at the same time for excerpts.
 */
const TEXTS_AT_ONCE = 8;

/**
 * Counts matching files, not all files: offset 20 with limit 10 gives the 21st to the 30th match.
 * The offset starts at 0, and the limit runs from 1 to MAX_FILES.
 */
export interface Paging {
  offset: number;
  limit: number;
}

/**
 * An empty query passes; what isn't a string, or is too long, fails.
 */
function checkQuery(query: unknown): asserts query is string {
  ensure(isString(query) && query.length <= MAX_INTAKE_SEARCH_LENGTH);
}

const isReady = ({ trashed, fileState }: ContentItem): boolean => !trashed && fileState === "ready";

/** Neither in the trash nor changed on disk. */
export async function readyFile(store: WorkspaceContentStore, id: unknown): Promise<ContentItem | undefined> {
  const { items } = await lookAt(store);
  return items.find((item) => item.id === id && isReady(item));
}

/** The files of the store that the workspace shares, if it shares one. */
export async function pageFiles(
  { registry }: IntakeServices,
  workspaceId: string,
  query: unknown,
  paging?: Paging,
): Promise<PageFile[]> {
  const store = await registry.store(workspaceId);
  if (!isShared(store)) return [];
  checkQuery(query);
  if (paging) {
    const { offset, limit } = paging;
    ensure(Number.isSafeInteger(offset) && offset >= 0);
    ensure(Number.isSafeInteger(limit) && limit >= 1 && limit <= MAX_FILES);
  }
  // An empty query skips the search in the texts and leaves the choice to the names.
  const found = new Set(query ? await store.searchFiles(query) : []);
  const snapshot = await lookAt(store);
  const { items, contentWorkspaceId } = snapshot;
  const placeOf = placeOfAlikeFile(snapshot);
  // A hit in the text or in the name is enough. The result follows the order of the store's items,
  // not that of the search, so that pages are cut from a list in store order.
  const files = items.filter(
    ({ id, name, trashed }) => !trashed && (found.has(id) || matchesTokens(query, [name])),
  );
  // Without paging every match is returned, and MAX_FILES doesn't apply. An offset past the end
  // gives an empty list.
  const { offset, limit } = paging ?? { offset: 0, limit: files.length };
  // Texts are read after the cut, so files outside the requested page cost nothing. A file without
  // text gets an empty excerpt.
  return mapWithConcurrency(files.slice(offset, offset + limit), TEXTS_AT_ONCE, async (item) => ({
    ...item,
    reference: {
      authority: "workspace-content",
      workspaceId: contentWorkspaceId ?? "",
      itemId: item.id,
      targetKind: "file",
      blockId: "",
      revision: 0,
    },
    excerpt: ((await store.fileText(item.id)) ?? "").slice(0, MAX_EXCERPT_LENGTH),
    place: placeOf(item),
  }));
}

/**
 * Answers the ids of private files whose text matches. A hosted store's answer is passed on as it
 * is, while hits from intake's own texts are checked against the store.
 */
export async function privateSearch(
  services: IntakeServices,
  workspaceId: string,
  query: unknown,
): Promise<string[]> {
  checkQuery(query);
  const store = await privateStore(services, workspaceId);
  if (store.hosted) return store.searchFiles(query);
  const { ask } = await openIntake(services, workspaceId);
  const found = await ask("searchTexts", query);
  const { items } = await lookAt(store);
  // Intake may still find the text of a file that has since been trashed or changed, so only ids
  // that are ready now remain, in the order of the search.
  const ready = new Set(items.filter(isReady).map(({ id }) => id));
  return found.filter((id) => ready.has(id));
}

/**
 * For a local store the answer is null when the file is missing, trashed or not ready, and intake
 * isn't asked then.
 */
export async function privateText(
  services: IntakeServices,
  workspaceId: string,
  id: string,
): Promise<string | null> {
  const store = await privateStore(services, workspaceId);
  if (store.hosted) return store.fileText(id);
  const file = await readyFile(store, id);
  if (!file) return null;
  const { ask } = await openIntake(services, workspaceId);
  // The digest is the one the store has now, so the text is asked for by the file's present
  // content and not by its id alone.
  return ask("textOf", id, file.digest);
}
