import { SuggestionMenu } from "@blocknote/core/extensions";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useCallback, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { PageEditor } from "./editor-schema";

/**
 * Enter in an open menu waits for what is found for all that was typed, and begins a new line when that is nothing. Returns
 * where to hand in what was found for a query, which gives it back.
 */
export function useMenuEnter(editor: PageEditor, isOpen: boolean) {
  const [answer, setAnswer] = useState({ query: "", hasFound: true });
  /** Pressed before the search had an answer: what is offered until then was found for fewer words. */
  const isEnterHeld = useRef(false);
  useEffect(() => {
    if (!isOpen) return;
    const menu = editor.getExtension(SuggestionMenu);
    const isAnswered = () => menu?.store.state?.query === answer.query;
    function pressEnter() {
      isEnterHeld.current = false;
      const options = { key: "Enter", bubbles: true, cancelable: true };
      editor.domElement?.dispatchEvent(new KeyboardEvent("keydown", options));
    }
    /** The menu keeps the key to itself, also when it has nothing to offer. */
    function goOn(event: KeyboardEvent) {
      if (isImeComposing(event)) return;
      if (isEnterHeld.current) {
        flushSync(() => menu?.closeMenu());
        pressEnter();
      } else if (event.key === "Enter" && !isAnswered()) {
        isEnterHeld.current = true;
        event.preventDefault();
        event.stopPropagation();
      } else if (event.key === "Enter" && !answer.hasFound) {
        flushSync(() => menu?.closeMenu());
      }
    }
    window.addEventListener("keydown", goOn, true);
    // Within an effect, the menu could not be closed at once.
    if (isEnterHeld.current && isAnswered()) queueMicrotask(pressEnter);
    return () => window.removeEventListener("keydown", goOn, true);
  }, [editor, isOpen, answer]);
  useEffect(() => {
    if (isOpen) return;
    isEnterHeld.current = false;
    setAnswer({ query: "\n", hasFound: false });
  }, [isOpen]);
  /** An answer that comes late, after one for more words, is not shown either. */
  return useCallback(
    <Item>(query: string, found: Item[]) => {
      const isLate = editor.getExtension(SuggestionMenu)?.store.state?.query !== query;
      if (!isLate) setAnswer({ query, hasFound: found.length > 0 });
      return found;
    },
    [editor],
  );
}
