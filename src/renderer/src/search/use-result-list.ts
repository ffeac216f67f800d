import { isImeComposing } from "@renderer/kit/ime-composing";
import { drivingFieldProps, handleListKey, type OptionListState } from "@renderer/kit/option-list";
import { type KeyboardEvent, useEffect, useEffectEvent, useId, useRef, useState } from "react";

/**
 * A highlight that keeps its place while the results change, as far as they reach. Spread the props it returns. While
 * results are awaited, Enter waits for them, unless the user marks or types something else.
 */
export function useResultList<Item>(items: Item[], choose: (item: Item) => unknown, isAwaited: boolean) {
  const [wanted, setWanted] = useState(0);
  const isEnterHeld = useRef(false);
  const activeIndex = Math.max(0, Math.min(wanted, items.length - 1));
  const activeItem = items[activeIndex];
  const list: OptionListState = {
    listId: useId(),
    activeIndex,
    onHover(index) {
      isEnterHeld.current = false;
      setWanted(index);
    },
  };
  const chooseActive = () => activeItem && choose(activeItem);

  const pressHeldEnter = useEffectEvent(() => {
    if (isEnterHeld.current) chooseActive();
    isEnterHeld.current = false;
  });
  useEffect(() => {
    if (!isAwaited) pressHeldEnter();
  }, [isAwaited]);

  function onKeyDown(event: KeyboardEvent) {
    isEnterHeld.current = false;
    // Tab leads on to the dialog's buttons.
    if (isImeComposing(event) || event.key === "Tab") return;
    // What the user has marked themselves is what they mean.
    isEnterHeld.current = event.key === "Enter" && isAwaited && activeIndex === 0;
    if (isEnterHeld.current || handleListKey(event.key, list, items.length, chooseActive))
      event.preventDefault();
  }

  return {
    list,
    fieldProps: { ...drivingFieldProps(list, items.length), onKeyDown },
    rowProps: (item: Item) => ({ list, index: items.indexOf(item), onSelect: () => choose(item) }),
  };
}
