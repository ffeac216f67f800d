/*
 * Holds the open branches of the page tree in React state, seeded from local storage and written
 * back when the set or its key changes. An effect opens the ancestors of the shown page whenever
 * that list changes, so a branch the user closes stays closed until then.
 */
import { readLocal, writeLocal } from "@renderer/util/local-storage";
import type { ContentSnapshot } from "@shared/content/types";
import { parseJson } from "@shared/util/json";
import { useEffect, useState } from "react";
import { initialPageExpansion, pageAncestors } from "./page-tree";

/** The branches that the page tree shows open. The way to the shown page always is, unless the user closes it. */
export function usePageExpansion(
  { workspaceId, contentWorkspaceId, pages }: ContentSnapshot,
  shownId: string,
) {
  const key = `content-page-expansion:${workspaceId}:${contentWorkspaceId}`;
  const [expanded, setExpanded] = useState(() =>
    initialPageExpansion(pages, shownId, parseJson(readLocal(key) ?? "")),
  );
  // Hands back the same set when nothing is new, so React sees no change and nothing is written.
  const reveal = (ids: string[]) =>
    setExpanded((open) => (ids.every((id) => open.has(id)) ? open : new Set([...open, ...ids])));

  // As a string the list compares by content; a fresh array would run the effect on each render.
  const ancestors = JSON.stringify(pageAncestors(pages, shownId));
  useEffect(() => reveal(JSON.parse(ancestors)), [ancestors]);
  useEffect(() => void writeLocal(key, JSON.stringify([...expanded])), [key, expanded]);

  return {
    expanded,
    reveal,
    toggle: (id: string) =>
      setExpanded(
        (open) => new Set(open.has(id) ? [...open].filter((other) => other !== id) : [...open, id]),
      ),
    collapseAll: () => setExpanded(new Set()),
  };
}
