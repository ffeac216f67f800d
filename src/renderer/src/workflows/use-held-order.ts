import { useState } from "react";

/**
 * Runs that work change places at every poll. Under the pointer they stay where they are, so that a click hits the one that
 * the user saw there. Spread `pointer` on their list.
 */
export function useHeldOrder<Row extends { key: string }>(rows: Row[]) {
  const [held, setHeld] = useState<string[]>([]);
  const placeOf = ({ key }: Row) => held.indexOf(key);
  return {
    rows: rows.toSorted((one, other) => placeOf(one) - placeOf(other)),
    pointer: {
      onPointerEnter: () => setHeld(rows.map(({ key }) => key)),
      onPointerLeave: () => setHeld([]),
    },
  };
}
