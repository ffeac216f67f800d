import { useLayoutEffect } from "react";
import { isImeComposing } from "./ime-composing";

const EDITING_KEYS = ["Backspace", "Enter", "ArrowUp", "ArrowDown"];
/** Something that never takes the focus must not keep the keyboard. */
const HOLD_LIMIT_MS = 2000;

function isTyping(event: KeyboardEvent): boolean {
  const shortcut = (event.ctrlKey || event.metaKey) && !event.getModifierState("AltGraph");
  return !shortcut && !isImeComposing(event) && (event.key.length === 1 || EDITING_KEYS.includes(event.key));
}

function replay(field: Element, key: string): void {
  if (!field.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }))) return;
  // Only these commands edit a field the way typing does, with its input event and its undo history.
  if (key.length === 1) document.execCommand("insertText", false, key);
  else if (key === "Backspace") document.execCommand("delete");
}

/**
 * Keeps what is typed from now on away from the field that has the focus, and types it into the dialog's field
 * that gets it next. A dialog that opens on anything else drops the keys: they must not answer a question.
 */
export function useHeldKeys(active: boolean): void {
  useLayoutEffect(() => {
    if (!active) return;
    const keys: string[] = [];
    const holding = new AbortController();
    const options = { capture: true, signal: holding.signal };

    function hold(event: KeyboardEvent) {
      if (!isTyping(event)) return;
      event.preventDefault();
      event.stopPropagation();
      keys.push(event.key);
    }
    async function handOver({ target }: FocusEvent) {
      if (!(target instanceof Element) || !target.closest("[role$=dialog], search")) return;
      holding.abort();
      for (const key of keys) {
        // React draws what one key changed before the next, which may choose from it.
        await Promise.resolve();
        if (document.activeElement === target && target.matches(":read-write")) replay(target, key);
      }
    }

    window.addEventListener("keydown", hold, options);
    window.addEventListener("focusin", handOver, options);
    const timer = setTimeout(() => holding.abort(), HOLD_LIMIT_MS);
    return () => {
      clearTimeout(timer);
      holding.abort();
    };
  }, [active]);
}
