import { DrawsClosedContext } from "@renderer/kit/disclosure";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import { useContext } from "react";

/** A long plan is drawn gradually. Only who is led to a place in it has to wait for all that is above. */
export function usePlanRows<Row>(rows: Row[]): { shown: Row[]; isReady: boolean } {
  const isLed = useContext(DrawsClosedContext);
  const { shown, isComplete } = useGradualRows(rows);
  return { shown, isReady: isComplete || !isLed };
}
