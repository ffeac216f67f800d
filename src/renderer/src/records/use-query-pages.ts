import { useVisitState } from "@renderer/navigation/use-visit-state";
import { useKeptValue } from "@renderer/util/use-kept-value";
import type { RecordQuery } from "@shared/records/record-query";
import type { QueryReply } from "@shared/records/record-replies";
import { useState } from "react";
import { useZolRead } from "./use-zol-read";

type Rows = Pick<QueryReply, "rows" | "total">;

const NO_ROWS = { ok: true as const, value: { rows: [], total: 0 } };

/**
 * A query, read a page at a time and kept current. Another query begins with its first page; without one there are no
 * rows, and nothing is asked. With a key, going back to the visit leads to the page that was shown.
 */
export function useQueryPages(
  workspaceId: string,
  query: Omit<RecordQuery, "offset" | "limit"> | null,
  limit: number,
  key = "",
) {
  const queryText = JSON.stringify(query);
  const [place, setPlace] = useVisitState<{ queryText: string; offset: number } | null>(key, null);
  const offset = place?.queryText === queryText ? place.offset : 0;
  const request = query && { ...query, offset, limit };
  const read = useZolRead<Rows>(workspaceId, JSON.stringify(request), async () =>
    request ? oruDesktop.zol.query(workspaceId, request) : NO_ROWS,
  );
  // Known from the last page while the next one loads.
  const [total, setTotal] = useState(0);
  if (read.value && read.value.total !== total) setTotal(read.value.total);
  const setOffset = (next: number) => setPlace({ queryText, offset: next });
  // The last page went with its last row.
  if (read.value && offset > 0 && offset >= read.value.total)
    setOffset(Math.max(0, Math.ceil(read.value.total / limit) - 1) * limit);
  const value = useKeptValue(read.value);
  return { ...read, value, pages: { offset, limit, total, setOffset } };
}

export type QueryPages = ReturnType<typeof useQueryPages>["pages"];
