import { useId, useState } from "react";
import type { OptionListState } from "./option-list";

/**
 * A highlight for a list that changes by itself, as with what a search finds. What the arrows have marked is meant wherever
 * it goes; the pointer marks whatever comes below it. The rows are told by their keys.
 */
export function useMarkedRow(keys: readonly string[]) {
  const [marked, setMarked] = useState({ index: 0, key: "" });
  const isGone = marked.key !== "" && !keys.includes(marked.key);
  // Two rows may share a key.
  const isThere = !marked.key || isGone || keys[marked.index] === marked.key;
  const wanted = isThere ? marked.index : keys.indexOf(marked.key);
  const list: OptionListState = {
    listId: useId(),
    activeIndex: Math.max(0, Math.min(wanted, keys.length - 1)),
    onHover: (index) => setMarked({ index, key: "" }),
  };
  return {
    list,
    /** For `handleListKey`. */
    listOfKeys: { ...list, onHover: (index: number) => setMarked({ index, key: keys[index] ?? "" }) },
    /** For now the list lacks the marked row. */
    isGone,
  };
}
