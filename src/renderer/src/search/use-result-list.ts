import { isImeComposing } from "@renderer/kit/ime-composing";
import { drivingFieldProps, handleListKey, type OptionListState } from "@renderer/kit/option-list";
import { type KeyboardEvent, useId, useState } from "react";

/** A highlight that keeps its place while the results change, as far as they reach. Spread the props it returns. */
export function useResultList<Item>(items: Item[], choose: (item: Item) => unknown) {
  const [wanted, setWanted] = useState(0);
  const activeIndex = Math.max(0, Math.min(wanted, items.length - 1));
  const activeItem = items[activeIndex];
  const list: OptionListState = { listId: useId(), activeIndex, onHover: setWanted };

  function onKeyDown(event: KeyboardEvent) {
    // Tab leads on to the dialog's buttons.
    if (isImeComposing(event) || event.key === "Tab") return;
    if (handleListKey(event.key, list, items.length, () => activeItem && choose(activeItem)))
      event.preventDefault();
  }

  return {
    list,
    fieldProps: { ...drivingFieldProps(list, items.length), onKeyDown },
    rowProps: (item: Item) => ({ list, index: items.indexOf(item), onSelect: () => choose(item) }),
  };
}
