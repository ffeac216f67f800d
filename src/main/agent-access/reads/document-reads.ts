/*
 * Gives an agent the text of one document or, without an id, a list of files from three sources:
 * the record service, the private files and the files on pages. The sources are asked side by
 * side, and one that fails leaves an empty list and an error code while the others are still
 * shown. A single offset moves all three lists forward together, so the next offset has to allow
 * for the longest of them.
 */
import { lookAt } from "@main/content/store/look-at";
import type { ContentItem } from "@shared/content/types";
import { recordFailure } from "./guidance";
import type { ReadBinding, ReadOperation, ReadServices } from "./read-binding";
import { nextOffset, offsetOf, textWindow } from "./text-window";

const FILES_AT_ONCE = 20;
const MAX_SEARCH_LENGTH = 200;
const MAX_EXCERPT_LENGTH = 240;

/**
 * On failure, value is the replacement that the caller chose, so it can be used without looking at
 * error first.
 */
interface Part<Value> {
  value: Value;
  error: string | null;
}

/** One part of the list; the others are shown without it when it fails. */
const partOf = async <Value>(
  work: () => Promise<Value>,
  missing: Value,
  codeOf: (error: unknown) => string = () => "unavailable",
): Promise<Part<Value>> => {
  try {
    // The await has to stay inside the try: without it, a rejected promise would get past the
    // catch.
    return { value: await work(), error: null };
  } catch (error) {
    return { value: missing, error: codeOf(error) };
  }
};

/** One document's text, or the files that the workspace shares, keeps private and has on its pages. */
export const documents: ReadOperation = async (services, binding, args) => {
  // Agents tend to send this one as a text.
  const offset = offsetOf(Number(args.offset || 0));
  // An empty id lists files, too. A failure to read a single document isn't caught here and fails
  // the whole read.
  if (!args.id)
    return listFiles(services, binding, String(args.search ?? "").slice(0, MAX_SEARCH_LENGTH), offset);
  const document = await services.records.document(binding.workspaceId, String(args.id));
  const { shown, ...place } = textWindow(document.text ?? "", offset);
  return { ...document, text: shown, ...place };
};

async function listFiles(services: ReadServices, binding: ReadBinding, search: string, offset: number) {
  const { records, intake } = services;
  const { workspaceId } = binding;
  const paging = { offset, limit: FILES_AT_ONCE };
  // Since partOf turns failures into values, a failing source can't make Promise.all reject and
  // lose the other two.
  const [shared, found, onPages] = await Promise.all([
    partOf(
      () => records.documents(workspaceId, { search, ...paging }),
      { items: [], total: 0 },
      recordFailure,
    ),
    partOf(async () => (await intake?.privateSearch(workspaceId, search)) ?? [], []),
    // One more than is shown, to tell that there are more.
    partOf(async () => {
      const files = await intake?.pageFiles(workspaceId, search, { offset, limit: FILES_AT_ONCE + 1 });
      return files ?? [];
    }, []),
  ]);
  // The private search takes no paging, so its ids are cut here, before names and excerpts are
  // fetched.
  const ids = found.value.slice(offset, offset + FILES_AT_ONCE);
  const privateFiles = await partOf(() => describePrivate(services, binding, ids), []);

  // At offset 40, a 21st file means that there are more: 20 are shown and the next offset is 60.
  const hasMoreOnPages = onPages.value.length > FILES_AT_ONCE;
  // The longer list decides: 15 shared and 45 private files count as 45, so that the private ones
  // can be reached to the end.
  const total = Math.max(shared.value.total, found.value.length);
  return {
    ...shared.value,
    remoteError: shared.error,
    privateError: found.error ?? privateFiles.error,
    pageError: onPages.error,
    pageFiles: onPages.value.slice(0, FILES_AT_ONCE),
    privateFiles: privateFiles.value,
    nextOffset: hasMoreOnPages ? offset + FILES_AT_ONCE : nextOffset(offset, FILES_AT_ONCE, total),
  };
}

async function describePrivate(
  { intake }: ReadServices,
  { workspaceId, content }: ReadBinding,
  ids: string[],
) {
  const store = intake ? await intake.privateStore(workspaceId) : content;
  const snapshot = await lookAt(store);
  // An id that the snapshot doesn't have yields an empty array, which flatMap drops. The order of
  // the search is kept.
  const items = ids.flatMap((id) => snapshot.items.find((item) => item.id === id) ?? []);
  const describe = async ({ id, name, revision }: ContentItem) => ({
    id,
    name,
    revision,
    visibility: "personal",
    reference: {
      authority: "workspace-content",
      workspaceId: snapshot.contentWorkspaceId,
      itemId: id,
      targetKind: "file",
      blockId: "",
      revision: 0,
    },
    excerpt: ((await intake?.privateText(workspaceId, id)) ?? "").slice(0, MAX_EXCERPT_LENGTH),
  });
  // One excerpt that can't be read rejects them all; listFiles then shows no private files and
  // sets privateError.
  return Promise.all(items.map(describe));
}
