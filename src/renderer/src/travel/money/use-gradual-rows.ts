import { useDeferredValue } from "react";

const FIRST_ROWS = 40;

/** A long list begins with what fits the window, and goes on when that stands. */
export function useGradualRows<Row>(rows: Row[]): Row[] {
  return useDeferredValue(rows, rows.slice(0, FIRST_ROWS));
}
