import type { RecordTitles } from "@main/records/client/record-titles";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ShownReference, type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { contentOf, type ReferenceWords } from "./content-lines";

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
