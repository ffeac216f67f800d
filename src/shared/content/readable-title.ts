import { i18n } from "@shared/i18n/translate";
import { withDayTexts } from "@shared/util/day-text";
import { MAX_TITLE_LENGTH } from "./content-model";
import type { ContentPage } from "./types";
import type { ZolReference } from "./workspace-references";

/** The stored title of a trip begins with the record's id, which tells a reader nothing. */
export function readableTitle(title: string, recordId: string): string {
  const prefix = `${recordId} · `;
  return title.startsWith(prefix) ? title.slice(prefix.length) : title;
}

/** The same on the screen, with its days as people write them. */
export const shownTitle = (title: string, recordId: string): string =>
  withDayTexts(readableTitle(title, recordId), i18n.language);

/** What a record is called where another one points to it. */
export const linkedTitle = ({ reference, title }: { reference: ZolReference; title: string }): string =>
  reference.entity === "trip" ? shownTitle(title, reference.recordId) : title;

export const readablePageTitle = ({
  title,
  recordBinding,
}: Pick<ContentPage, "title" | "recordBinding">): string =>
  recordBinding?.entity === "trip" ? readableTitle(title, recordBinding.recordId) : title;

type Listed = Pick<ContentPage, "id" | "parentId" | "trashRootId" | "title" | "recordBinding">;

/** The page that one lies under, where another is called alike, as the notes of each trip are. Empty for the others. */
export function placeOfAlike(pages: readonly Listed[], { id, parentId, title, trashRootId }: Listed): string {
  const isAlike = pages.some(
    (other) => other.id !== id && other.title === title && !other.trashRootId === !trashRootId,
  );
  const parent = isAlike && pages.find((other) => other.id === parentId);
  return parent ? readablePageTitle(parent) : "";
}

/** What a page is called in a list to choose from. */
export const distinctTitle = (pages: readonly Listed[], page: Listed): string =>
  [page.title, placeOfAlike(pages, page)].filter(Boolean).join(" · ");

/** For a page that nobody has named. One in the trash keeps its title, too, since it may come back. */
export function untakenTitle(title: string, others: readonly Pick<ContentPage, "title">[]): string {
  const taken = new Set(others.map((other) => other.title));
  let untaken = title;
  for (let number = 2; taken.has(untaken); number++) {
    const end = ` (${number})`;
    untaken = title.slice(0, MAX_TITLE_LENGTH - end.length) + end;
  }
  return untaken;
}
