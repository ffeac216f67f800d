import { useZolRead } from "@renderer/records/use-zol-read";
import type { RecordQuery } from "@shared/records/record-query";
import { useState } from "react";

/** A query, read a page at a time and kept current. */
export function useQueryPages(
  workspaceId: string,
  query: Omit<RecordQuery, "offset" | "limit">,
  limit: number,
) {
  const [offset, setOffset] = useState(0);
  const request = { ...query, offset, limit };
  const read = useZolRead(workspaceId, JSON.stringify(request), () =>
    oruDesktop.zol.query(workspaceId, request),
  );
  // Known from the last page while the next one loads.
  const [total, setTotal] = useState(0);
  if (read.value && read.value.total !== total) setTotal(read.value.total);
  return { ...read, pages: { offset, limit, total, setOffset } };
}

export type QueryPages = ReturnType<typeof useQueryPages>["pages"];
