import type { ContentPage } from "./types";

/** The stored title of a trip begins with the record's id, which tells a reader nothing. */
export function readableTitle(title: string, recordId: string): string {
  const prefix = `${recordId} · `;
  return title.startsWith(prefix) ? title.slice(prefix.length) : title;
}

export const readablePageTitle = ({
  title,
  recordBinding,
}: Pick<ContentPage, "title" | "recordBinding">): string =>
  recordBinding?.entity === "trip" ? readableTitle(title, recordBinding.recordId) : title;
