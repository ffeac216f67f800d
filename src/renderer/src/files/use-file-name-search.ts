import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { rankFileResults } from "@shared/files/rank-file-results";
import type { FileSearchResult } from "@shared/files/types";
import { useEffect, useState } from "react";

const NO_FILES: FileSearchResult[] = [];

/**
 * The active workspace's files that best match a query still being typed. The last rows stay until the next
 * ones arrive, so a list doesn't flicker. An empty query and a failed search find nothing.
 */
export function useFileNameSearch(query: string, waitMs: number, limit: number): FileSearchResult[] {
  const [results, setResults] = useState(NO_FILES);
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    if (!query) return setResults(NO_FILES);
    const timer = setTimeout(async () => {
      const found = await oruDesktop.files.search(query).catch(() => NO_FILES);
      if (isLatest()) setResults(rankFileResults(found, query).slice(0, limit));
    }, waitMs);
    return () => clearTimeout(timer);
  }, [query, waitMs, limit, guard]);

  return query ? results : NO_FILES;
}
