/*
 * Keeps the list of matches for a query in step with a conversation whose rows are drawn lazily.
 * Each run searches what is already drawn, then has fillRows draw the rows that mayShow picks and
 * searches again, while watchRows repeats the search after later changes. The current match is
 * kept by its place in the document, not by its index, as newly drawn rows can put matches before
 * it.
 */
import { useAppStore } from "@renderer/store/app-store";
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { fillRows } from "../list/lazy-drawing";
import { findMatches, isSameMatch } from "./find-matches";
import { mayShow } from "./may-show";
import { markMatches, scrollToMatch } from "./show-matches";

const RERUN_MS = 300;

/** Calls back when rows were drawn, opened or coloured, but not for the text that streams below them. */
function watchRows(container: Element, onChange: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const observer = new MutationObserver((changes) => {
    if (changes.every(({ target }) => (target as Element).closest("[data-live-answer]"))) return;
    // A pending timer is not restarted, so steady changes still lead to a search every 300 ms
    // instead of putting it off.
    timer ??= setTimeout(() => {
      timer = undefined;
      onChange();
    }, RERUN_MS);
  });
  const rows = container.querySelector("[data-stretches]");
  if (rows) observer.observe(rows, { childList: true, subtree: true });
  return () => {
    observer.disconnect();
    clearTimeout(timer);
  };
}

export function useMatches(containerRef: RefObject<HTMLElement | null>, query: string) {
  const messages = useAppStore((state) => state.messages);
  const [{ matches, current }, setFound] = useState({ matches: [] as StaticRange[], current: 0 });
  const [completedQuery, setCompletedQuery] = useState("");
  const previousQuery = useRef("");
  /** While earlier parts are still being drawn and the user hasn't stepped, the first match may yet change. */
  const seeksFirst = useRef(false);

  // As an effect event it sees the latest query, matches and current, so that a step doesn't
  // restart the drawing effect.
  const search = useEffectEvent((container: Element | null) => {
    const found = container ? findMatches(container, query) : [];
    const [first] = found;
    const isNewQuery = query !== previousQuery.current;
    previousQuery.current = query;
    seeksFirst.current ||= isNewQuery;
    const kept = found.findIndex((match) => isSameMatch(match, matches[current]));
    // If the old match is gone, the index is only clamped: current 5 with 3 matches left gives 2,
    // and with none left the -1 is raised to 0.
    const index = seeksFirst.current ? 0 : Math.max(0, kept < 0 ? Math.min(current, found.length - 1) : kept);
    setFound({ matches: found, current: index });
    const moved = isNewQuery || (seeksFirst.current && !isSameMatch(first, matches[0]));
    // Outside React's commit, where the match's stretch could not be drawn on the spot.
    if (container && first && moved) queueMicrotask(() => scrollToMatch(container, first));
  });

  useEffect(() => {
    const container = containerRef.current;
    search(container);
    // With nothing to draw, the query is complete at once.
    if (!container || !query || messages.length === 0) return setCompletedQuery(query);

    const drawing = new AbortController();
    void fillRows(container, mayShow(query), drawing.signal).then(() => {
      // An aborted run has been replaced or unmounted, so it must neither end the seeking nor
      // report its old query as complete.
      if (drawing.signal.aborted) return;
      search(container);
      seeksFirst.current = false;
      setCompletedQuery(query);
    });
    const unwatch = watchRows(container, () => search(container));
    return () => {
      drawing.abort();
      unwatch();
    };
  }, [containerRef, query, messages]);

  useEffect(() => markMatches(matches, current), [matches, current]);

  function go(step: 1 | -1) {
    // Adding the length wraps backwards: from 0 of 7, (0 - 1 + 7) % 7 is 6. With no matches the
    // result is NaN, so match is undefined and the step ends below.
    const next = (current + step + matches.length) % matches.length;
    const match = matches[next];
    if (!match || !containerRef.current) return;
    seeksFirst.current = false;
    setFound({ matches, current: next });
    scrollToMatch(containerRef.current, match);
  }

  return { count: matches.length, current, complete: query === completedQuery, go };
}
