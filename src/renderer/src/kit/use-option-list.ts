import { useId, useState } from "react";
import type { OptionListState } from "./option-list";

/**
 * A highlight that returns to the first row whenever `cause` is another: the list itself, or what was typed. What a search
 * finds after that leaves it on the row that the user has marked.
 */
export function useOptionList(rows: readonly unknown[], cause: unknown = rows): OptionListState {
  const listId = useId();
  const [marked, setMarked] = useState({ cause, index: 0, row: "" });
  const isMarked = (row: unknown) => JSON.stringify(row) === marked.row;
  function place() {
    if (marked.cause !== cause) return 0;
    return isMarked(rows[marked.index]) ? marked.index : Math.max(0, rows.findIndex(isMarked));
  }
  const activeIndex = place();
  return {
    listId,
    activeIndex,
    onHover(index) {
      if (index !== activeIndex) setMarked({ cause, index, row: JSON.stringify(rows[index]) });
    },
  };
}
