import { startTransition, useEffect, useState } from "react";

/** About as many as the window shows. */
const FIRST_ROWS = 12;
/** What a frame can take. */
const MORE_ROWS = 60;
const PATIENCE_MS = 200;

/** A long list begins with what is in sight, and goes on whenever the page has nothing else to do. */
export function useGradualRows<Row>(rows: Row[]): { shown: Row[]; isComplete: boolean } {
  const [count, setCount] = useState(FIRST_ROWS);
  const isComplete = count >= rows.length;
  useEffect(() => {
    if (isComplete) return;
    const showMore = () => startTransition(() => setCount(count + MORE_ROWS));
    const request = requestIdleCallback(showMore, { timeout: PATIENCE_MS });
    return () => cancelIdleCallback(request);
  }, [count, isComplete]);
  return { shown: rows.slice(0, count), isComplete };
}
