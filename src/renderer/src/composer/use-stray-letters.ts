import { isInDialog } from "@renderer/kit/dialog-focus";
import { useAppStore } from "@renderer/store/app-store";
import { belongsToShell } from "@renderer/store/interface/project-focus";
import { isChatVisible } from "@renderer/store/interface/visibility";
import { useEffect } from "react";
import { leadByClick } from "./lead-by-click";
import type { TextBoxRef } from "./text-box";

const PLACES = "[data-composer], [data-terminal]";
/** Whoever reads in the conversation answers there. */
const PANES = "[data-conversation], [data-terminal]";
const TAKERS = ":read-write, select, [role=menu], [role=listbox], [role=tree]";

/** Whether a letter is written there, or looks for what begins with it. */
export const takesLetters = (place: Element) => place.closest(TAKERS) !== null || isInDialog(place);

const isLetter = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  key.length === 1 && key !== " " && !altKey && !ctrlKey && !metaKey;

const isTyped = (event: KeyboardEvent) =>
  isLetter(event) && event.target instanceof Element && event.target.matches(":read-write");

/** Dragging it is reading, like the wheel. What stands within a line has none, nor a width. */
const isOnScrollBar = ({ target, offsetX }: MouseEvent) =>
  target instanceof Element && target.clientWidth > 0 && offsetX >= target.clientWidth;

/** What the user has clicked or typed in last, and all around it: some of that may be gone by now. */
let touched: Element[] = [];

/** Whether a letter means nothing there, and the nearest field is a message or a shell. */
function isStray({ target }: Event): boolean {
  if (!(target instanceof Element) || takesLetters(target)) return false;
  // A click on a name or a blank place leaves the focus nowhere.
  const last = target === document.body && touched.find((each) => each.checkVisibility());
  const near = (last || target).closest(":read-write, :has(:read-write)");
  return Boolean(near?.closest(PLACES) ?? near?.querySelector(`:is(${PLACES}) :read-write`));
}

function noteTurn(event: Event): void {
  const { target } = event;
  if (!(target instanceof Element) || target === document.body || isInDialog(target)) return;
  touched = event.composedPath().filter((each) => each instanceof Element);
  const pane = target.closest<HTMLElement>(PANES);
  if (!pane) return;
  const typesInShell = "terminal" in pane.dataset;
  // Not with each letter: all that reads the store would look at it anew.
  if (typesInShell !== useAppStore.getState().typesInShell) useAppStore.setState({ typesInShell });
}

/** After a click on a tab or a button, the next letter moves the focus to where words belong, and so arrives there, too. */
export function useStrayLetters(textBox: TextBoxRef): void {
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    const first = { signal, capture: true };
    // None follows a press that drags an edge.
    window.addEventListener("mousedown", (event) => !isOnScrollBar(event) && noteTurn(event), first);
    // A shell keeps its keys to itself.
    window.addEventListener("keydown", (event) => isTyped(event) && noteTurn(event), first);

    function lead(event: Event): boolean {
      const state = useAppStore.getState();
      if (event.defaultPrevented || !isChatVisible(state) || !isStray(event)) return false;
      const box = belongsToShell(state)
        ? document.querySelector<HTMLTextAreaElement>("[data-terminal]:not([hidden]) textarea")
        : textBox.current;
      // What is marked there, as to copy it, isn't typed over.
      box?.setSelectionRange(box.selectionEnd, box.selectionEnd);
      box?.focus();
      return true;
    }
    window.addEventListener("keydown", (event) => isLetter(event) && lead(event), { signal });
    leadByClick(lead, signal);
    return () => listening.abort();
  }, [textBox]);
}
