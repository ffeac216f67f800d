import type { LibraryKind, LibraryQuery, LibrarySearch } from "@shared/records/travel-library";

/** Every move keeps the place, and the part of a journey that something is looked for. A refresh is asked for once. */
const within = ({ reference, target }: LibraryQuery, query: LibrarySearch): LibraryQuery => ({
  reference,
  ...(target && { target }),
  query,
});

export const toKind = (from: LibraryQuery, kind: LibraryKind) => within(from, { kind });

export const toItem = (from: LibraryQuery, { kind, id }: { kind: LibraryKind; id: string }) =>
  within(from, { kind, id });

export const toSearch = (from: LibraryQuery, text: string) =>
  within(from, { kind: from.query.kind, search: text.trim() });

export const toNextPage = (from: LibraryQuery, after: string) => within(from, { ...from.query, after });

export function toFirstPage(from: LibraryQuery): LibraryQuery {
  const { after: _, ...query } = from.query;
  return within(from, query);
}

export const toRefreshed = (from: LibraryQuery): LibraryQuery => ({ ...from, refresh: true });
