import { type KeyboardEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";

const LIST_KEYS = ["Enter", " ", "F4"];

/**
 * For a drop-down that acts at once on what is picked from its open list. While something is typed, each letter picks another
 * entry, so it waits for Enter, or for the user to go on. Spread the props it returns.
 */
export function useTypedChoice(value: string, act: (chosen: string) => unknown) {
  const [shown, setShown] = useState<string | null>(null);
  const typed = useRef<string | null>(null);
  const isTyping = useRef(false);

  function type(chosen: string | null) {
    typed.current = chosen;
    setShown(chosen);
  }

  function choose(chosen: string | null) {
    isTyping.current = false;
    type(null);
    if (chosen !== null && chosen !== value) act(chosen);
  }

  return {
    value: shown ?? value,
    onKeyDown(event: KeyboardEvent) {
      const { key, altKey } = event;
      if (typed.current === null) {
        isTyping.current = !altKey && !LIST_KEYS.includes(key);
      } else if (key === "Enter") {
        // Or the list would open.
        event.preventDefault();
        choose(typed.current);
      }
    },
    onPointerDown() {
      isTyping.current = false;
    },
    onChange: (chosen: string) => (isTyping.current ? type(chosen) : choose(chosen)),
    onBlur() {
      const goOn = () => choose(typed.current);
      // What acts may move a pressed button away before the click, which is to find it done.
      if (typed.current !== null && document.querySelector(":active"))
        window.addEventListener("click", () => flushSync(goOn), { capture: true, once: true });
      // It may also lock the fields, and a locked one would refuse the focus that is on its way there.
      else setTimeout(goOn);
    },
  };
}
