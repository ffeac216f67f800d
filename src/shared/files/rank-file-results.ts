/*
 * Orders file search hits by how closely each name matches the query, ignoring case, with ties
 * settled by the relative path.
 */
import type { FileSearchResult } from "./types";

/**
 * Lower is closer, and both texts must already be in one case. For "app": "app" gives 0, "app.ts"
 * 1, "myapp.ts" 2 and "index.ts" 3, so a hit found by its content can still rank, but last.
 */
function nameScore(name: string, query: string): number {
  if (name === query) return 0;
  if (name.startsWith(query)) return 1;
  return name.includes(query) ? 2 : 3;
}

/** The closest name first; among equals, the shortest path. */
export function rankFileResults(results: readonly FileSearchResult[], query: string): FileSearchResult[] {
  // Both sides are lowered here because nameScore compares exactly; "App.ts" would otherwise miss
  // the query "app".
  const score = ({ name }: FileSearchResult) => nameScore(name.toLowerCase(), query.toLowerCase());
  // toSorted leaves the caller's array as it was. A difference of 0 is falsy, so each || passes a
  // tie on to the next rule.
  return results.toSorted(
    (a, b) =>
      score(a) - score(b) ||
      a.relativePath.length - b.relativePath.length ||
      a.relativePath.localeCompare(b.relativePath),
  );
}
