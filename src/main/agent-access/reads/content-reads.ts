/*
 * Answers an agent's search of the workspace, its listing of pages and its reading of a single
 * page or file. Page lists and bodies go out in portions, and the agent continues by sending the
 * returned nextOffset as its next offset. Content comes from the store in the binding, except that
 * personal items are looked up in the private store of intake. Arguments arrive unchecked, so each
 * read tests or converts what it relies on.
 */
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import { ensure } from "@main/records/zol-read-error";
import { searchWorkspaceReferences } from "@main/references/search-workspace";
import { contentId } from "@shared/content/content-id";
import { recordFailure } from "./guidance";
import type { ReadOperation, ReadServices } from "./read-binding";
import { isWholeFrom, nextOffset, offsetOf, textWindow } from "./text-window";

const PAGES_AT_ONCE = 50;

/**
 * An error handed to the callback doesn't end the search: its code goes out as remoteError beside
 * the items that were found.
 */
export const search: ReadOperation = async ({ registry, records }, { workspaceId }, args) => {
  let remoteError: string | null = null;
  const input = { workspaceId, scope: "workspace", query: args.query };
  // Takes the place of the service's own query for this search, so that each record query is sent
  // as a patient one.
  const query: typeof records.query = (id, query) => records.query(id, query, { isPatient: true });
  const items = await searchWorkspaceReferences(registry, { ...records, query }, input, (error) => {
    remoteError = recordFailure(error);
  });
  return {
    source: { authority: "workspace-content", workspaceId },
    checkedAt: Date.now(),
    items,
    remoteError,
  };
};

/**
 * Trashed pages go before the cut and the count, so offset and total refer to the same list: with
 * 120 pages present, offset 50 gives the 51st to the 100th.
 */
export const pages: ReadOperation = async (_services, { content }, args) => {
  const offset = offsetOf(args.offset ?? 0);
  const { contentWorkspaceId, pages, savedViews } = await lookAt(content);
  const present = pages.filter(({ trashRootId }) => !trashRootId);
  return {
    source: { authority: "workspace-content", workspaceId: contentWorkspaceId },
    checkedAt: Date.now(),
    pages: present
      .slice(offset, offset + PAGES_AT_ONCE)
      .map(({ id, title, parentId, revision, recordBinding, libraryBinding, queryViews, fileState }) => ({
        id,
        title,
        parentId,
        revision,
        recordBinding,
        libraryBinding,
        queryViews,
        fileState,
      })),
    total: present.length,
    nextOffset: nextOffset(offset, PAGES_AT_ONCE, present.length),
    savedViews: savedViews ?? [],
  };
};

/** A page or file as one of its revisions has it. */
export const content: ReadOperation = async (services, binding, args) => {
  const { id, visibility } = args;
  // A missing revision is allowed and means the current one. A given one must be a whole number
  // from 1.
  ensure(contentId(id) && (args.revision === undefined || isWholeFrom(1, args.revision)));
  ensure(visibility === undefined || visibility === "agency" || visibility === "personal");
  const { workspaceId } = binding;
  // Undefined without intake or for other visibilities, and the binding's own store is then used.
  const privateStore = visibility === "personal" ? services.intake?.privateStore(workspaceId) : undefined;
  const store = (await privateStore) ?? binding.content;

  const { contentWorkspaceId, pages, items } = await lookAt(store);
  // Something in the trash counts as not there, so asking for it by id ends in "unavailable", as
  // for an unknown id.
  const page = pages.find((each) => each.id === id && !each.trashRootId);
  const file = items.find((each) => each.id === id && !each.trashed);
  const item = page ?? file;
  ensure(item !== undefined, "unavailable");
  const revision = args.revision ?? item.revision;
  const isCurrent = revision === item.revision;
  const offset = offsetOf(args.offset ?? 0);

  const { body, format } = await store.read(id, revision);
  // Extracted text is fetched only for the current revision of a file without a body. An older
  // revision gets an empty text instead, since the extracted text is looked up by id alone and
  // couldn't be matched to it.
  const extracted = !body && !page && isCurrent ? await extractedText(services, store, workspaceId, id) : "";
  const { shown, ...place } = textWindow(body || extracted, offset);
  const source = { authority: "workspace-content", workspaceId: contentWorkspaceId, itemId: id };
  return {
    title: page?.title ?? file?.name,
    reference: { ...source, targetKind: page ? "page" : "file", blockId: "", revision },
    source,
    revision,
    checkedAt: Date.now(),
    ...(isCurrent && page && { libraryBinding: page.libraryBinding }),
    format,
    fileState: item.fileState,
    body: shown,
    ...place,
    truncated: place.nextOffset !== null,
  };
};

/** What was read out of a file that is no text itself. */
async function extractedText(
  { intake }: ReadServices,
  store: WorkspaceContentStore,
  workspaceId: string,
  id: string,
): Promise<string> {
  // A hosted store is asked for the text itself, any other goes through intake. No text and no
  // intake both end as an empty string.
  const text = store.hosted ? await store.fileText(id) : await intake?.privateText(workspaceId, id);
  return text ?? "";
}
