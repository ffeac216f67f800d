import { i18n } from "@shared/i18n/translate";
import { withDayTexts } from "@shared/util/day-text";
import type { ContentPage } from "./types";
import type { ZolReference } from "./workspace-references";

/** The stored title of a trip begins with the record's id, which tells a reader nothing. */
function readableTitle(title: string, recordId: string): string {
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
