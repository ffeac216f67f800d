import type { ContentPage } from "./types";

/** The stored title of a trip's page begins with the record's id, which tells a reader nothing. */
export function readablePageTitle({
  title,
  recordBinding,
}: Pick<ContentPage, "title" | "recordBinding">): string {
  const prefix = `${recordBinding?.recordId} · `;
  return recordBinding?.entity === "trip" && title.startsWith(prefix) ? title.slice(prefix.length) : title;
}
