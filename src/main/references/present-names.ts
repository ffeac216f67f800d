import { lookAt } from "@main/content/store/look-at";
import type { RecordTitles } from "@main/records/client/record-titles";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ShownReference, type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { contentOf, type ReferenceWords } from "./content-lines";
import type { Stores } from "./content-owners";

/** So long a page waits for the present title of its record. */
const TITLE_WAIT_MS = 1000;

const recordOf = ({ authorityId = "", workspaceId, entity = "", itemId }: ShownReference): ZolReference => ({
  authority: "zol",
  authorityId,
  workspaceId,
  entity,
  recordId: itemId,
});

/** The records that these pages belong to. */
export const boundRecords = (pages: ContentPage[]): ZolReference[] =>
  pages.flatMap(({ recordBinding, trashRootId }) => (recordBinding && !trashRootId ? [recordBinding] : []));

/** Those that the pages mention. */
export const mentionedRecords = (pages: ContentPage[]): ZolReference[] =>
  pages
    .filter(({ trashRootId }) => !trashRootId)
    .flatMap((page) => contentOf(page).lines.flatMap(({ references }) => references))
    .filter(({ authority }) => authority === "zol")
    .map(recordOf);

/** The page of a record is called as the record is. */
export function withPresentTitle(page: ContentPage, titles: RecordTitles): ContentPage {
  const title = page.recordBinding && titles.get(zolIdentity(page.recordBinding))?.page;
  return title ? { ...page, title } : page;
}

/** What those of a workspace's pages are called now that belong to records, by their ids. */
export async function presentTitles(
  registry: Stores,
  records: Pick<ZolReadService, "titles">,
  workspaceId: string,
  pageIds: string[],
): Promise<ReadonlyMap<string, string>> {
  const { pages } = await lookAt(await registry.store(workspaceId));
  const bound = pages.filter(({ id, recordBinding }) => recordBinding && pageIds.includes(id));
  if (bound.length === 0) return new Map();
  // Asked for alike, the titles are read once.
  const titles = await records.titles(workspaceId, boundRecords(pages), TITLE_WAIT_MS);
  return new Map(bound.map((page) => [page.id, withPresentTitle(page, titles).title]));
}

/** What references are called now; a part of a page, or one of its revisions, as it was. */
export function presentWords(
  { contentWorkspaceId, pages, items }: ContentSnapshot,
  titles: RecordTitles,
): ReferenceWords {
  const names = new Map<string, string>([
    ...pages.map(({ id, title }) => [`page ${id}`, title] as const),
    ...items.map(({ id, name }) => [`file ${id}`, name] as const),
  ]);
  return (reference) => {
    const { authority, workspaceId, targetKind, itemId, revision, label } = reference;
    if (authority === "zol") return titles.get(zolIdentity(recordOf(reference)))?.mentioned ?? label;
    const isPresent = workspaceId === contentWorkspaceId && revision === 0;
    return (isPresent && names.get(`${targetKind} ${itemId}`)) || label;
  };
}
