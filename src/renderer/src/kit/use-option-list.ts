import { useId, useState } from "react";
import type { OptionListState } from "./option-list";

/** A highlight that returns to the first row whenever `rows` is another list. */
export function useOptionList(rows: readonly unknown[]): OptionListState {
  const listId = useId();
  const [highlight, setHighlight] = useState({ rows, index: 0 });
  const activeIndex = highlight.rows === rows ? highlight.index : 0;
  return {
    listId,
    activeIndex,
    onHover(index) {
      if (index !== activeIndex) setHighlight({ rows, index });
    },
  };
}
