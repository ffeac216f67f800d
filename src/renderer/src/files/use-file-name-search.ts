import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { rankFileResults } from "@shared/files/rank-file-results";
import { useEffect, useMemo, useState } from "react";
import { type SearchAnswer, stillMatching } from "./still-matching";

const NO_ANSWER: SearchAnswer = { query: "", found: [] };

/**
 * The active workspace's files that best match a query still being typed. The last rows that match it stay until
 * the next ones arrive, so a list doesn't flicker. An empty query and a failed search find nothing.
 */
export function useFileNameSearch(query: string, waitMs: number, limit: number) {
  const [answer, setAnswer] = useState(NO_ANSWER);
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    if (!query) return setAnswer(NO_ANSWER);
    const timer = setTimeout(async () => {
      const found = await oruDesktop.files.search(query).catch(() => []);
      if (isLatest()) setAnswer({ query, found });
    }, waitMs);
    return () => clearTimeout(timer);
  }, [query, waitMs, guard]);

  const files = useMemo(
    () => (query ? rankFileResults(stillMatching(answer, query), query).slice(0, limit) : NO_ANSWER.found),
    [answer, query, limit],
  );
  return { files, searching: answer.query !== query };
}
