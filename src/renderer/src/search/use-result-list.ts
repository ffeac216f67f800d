import { isImeComposing } from "@renderer/kit/ime-composing";
import { type KeyboardEvent, type MouseEvent, useEffect, useId, useState } from "react";

/** A list of results that is driven from a text field, which keeps the focus. Spread the props it returns. */
export function useResultList<Item>(items: Item[], choose: (item: Item) => unknown) {
  const listId = useId();
  const [wanted, setWanted] = useState(0);
  const within = (index: number) => Math.max(0, Math.min(index, items.length - 1));
  const active = within(wanted);
  const activeItem = items[active];
  const activeId = activeItem && `${listId}-${active}`;

  useEffect(() => {
    if (activeId) document.getElementById(activeId)?.scrollIntoView({ block: "nearest" });
  }, [activeId]);

  function onKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event)) return;
    if (event.key === "ArrowDown") setWanted(within(active + 1));
    else if (event.key === "ArrowUp") setWanted(within(active - 1));
    else if (event.key !== "Enter") return;
    else if (activeItem) choose(activeItem);
    event.preventDefault();
  }

  return {
    selectFirst: () => setWanted(0),
    fieldProps: {
      role: "combobox",
      "aria-autocomplete": "list",
      "aria-expanded": items.length > 0,
      "aria-controls": listId,
      "aria-activedescendant": activeId,
      onKeyDown,
    } as const,
    listId,
    optionProps(item: Item) {
      const index = items.indexOf(item);
      return {
        id: `${listId}-${index}`,
        role: "option",
        tabIndex: -1,
        "aria-selected": index === active,
        onMouseMove: () => setWanted(index),
        onMouseDown: (event: MouseEvent) => event.preventDefault(),
        onClick: () => choose(item),
      };
    },
  };
}
