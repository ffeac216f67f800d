import { isImeComposing } from "@renderer/kit/ime-composing";
import { drivingFieldProps, handleListKey, type OptionListState } from "@renderer/kit/option-list";
import { useMarkedRow } from "@renderer/kit/use-marked-row";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef } from "react";

/**
 * The highlight of results that may come late. Spread the props it returns. While results are awaited, Enter waits for
 * them, unless the user marks or types something else.
 */
export function useResultList<Item>(
  items: Item[],
  keyOf: (item: Item) => string,
  choose: (item: Item) => unknown,
  isAwaited: boolean,
) {
  const { list: rows, listOfKeys, isGone } = useMarkedRow(items.map(keyOf));
  const isEnterHeld = useRef(false);
  const { activeIndex } = rows;
  const activeItem = items[activeIndex];
  const list: OptionListState = {
    ...rows,
    onHover(index) {
      isEnterHeld.current = false;
      rows.onHover(index);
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
    isEnterHeld.current = event.key === "Enter" && isAwaited && (activeIndex === 0 || isGone);
    if (isEnterHeld.current || handleListKey(event.key, listOfKeys, items.length, chooseActive))
      event.preventDefault();
  }

  return {
    list,
    fieldProps: { ...drivingFieldProps(list, items.length), onKeyDown },
    rowProps: (item: Item) => ({ list, index: items.indexOf(item), onSelect: () => choose(item) }),
  };
}
