import { filterSuggestionItems, SuggestionMenu } from "@blocknote/core/extensions";
import {
  DragHandleButton,
  getDefaultReactSlashMenuItems,
  SideMenu,
  SideMenuController,
  SuggestionMenuController,
  useExtensionState,
} from "@blocknote/react";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useEscape } from "@renderer/kit/use-escape";
import { useCallback, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import type { PageEditor } from "./editor-schema";
import { referenceItems } from "./reference-items";

interface EditorMenusProps {
  editor: PageEditor;
  workspaceId: string;
  searchesAll: boolean;
}

/** Each item also has a key, which the published type leaves out. */
const isEmoji = (item: object) => "key" in item && item.key === "emoji";

/** Elsewhere the sign is part of what the user writes, as in a date, "km/h" or the address of a mail. */
const opensBehind =
  (text: RegExp) =>
  ({ selection: { $from } }: { selection: PageEditor["prosemirrorState"]["selection"] }) =>
    !$from.parent.type.spec.code && text.test($from.parent.textBetween(0, $from.parentOffset, null, "\n"));

const opensBlocks = opensBehind(/(^|\s)$/);
// Chinese is written without spaces.
const opensReferences = opensBehind(/(^|[^\p{Lu}\p{Ll}\p{N}])$/u);

/** The margin beside the text has room for one button. */
const BlockHandle = () => (
  <SideMenu>
    <DragHandleButton />
  </SideMenu>
);

/** The menus tell with this attribute whether they are open, but a text box must not have it. */
function useAllowedAttributes(editor: PageEditor): void {
  useEffect(() => {
    const { domElement } = editor;
    if (!domElement) return;
    const drop = new MutationObserver(() => domElement.removeAttribute("aria-expanded"));
    drop.observe(domElement, { attributeFilter: ["aria-expanded"] });
    return () => drop.disconnect();
  }, [editor]);
}

/** Under "/" the kinds of blocks, and under "@" what the page can refer to. */
export function EditorMenus({ editor, workspaceId, searchesAll }: EditorMenusProps) {
  const { t } = useTranslation();
  const isOpen = useExtensionState(SuggestionMenu, { editor, selector: (menu) => menu?.show === true });
  /** With a space behind it, the sign stands for itself, as in "1 / 2". */
  const isOver = useExtensionState(SuggestionMenu, {
    editor,
    selector: (menu) => menu?.show === true && menu.query.startsWith(" "),
  });
  useEffect(() => {
    if (isOver) editor.getExtension(SuggestionMenu)?.closeMenu();
  }, [editor, isOver]);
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
  useAllowedAttributes(editor);
  useEscape(() => editor.getExtension(SuggestionMenu)?.closeMenu(), isOpen);
  /** An answer that comes late, after one for more words, is not shown either. */
  const keepAnswer = useCallback(
    (query: string, { length }: object[]) => {
      const isLate = editor.getExtension(SuggestionMenu)?.store.state?.query !== query;
      if (!isLate) setAnswer({ query, hasFound: length > 0 });
    },
    [editor],
  );
  // The menu asks again whenever it is given another function.
  const blocks = useCallback(
    async (query: string) => {
      const items = getDefaultReactSlashMenuItems(editor).filter((item) => !isEmoji(item));
      const found = filterSuggestionItems(items, query);
      keepAnswer(query, found);
      return found;
    },
    [editor, keepAnswer],
  );
  const references = useCallback(
    async (query: string) => {
      const found = await referenceItems(editor, workspaceId, searchesAll ? "all" : "local", query, t);
      keepAnswer(query, found);
      return found;
    },
    [editor, workspaceId, searchesAll, t, keepAnswer],
  );
  return (
    <>
      <SideMenuController sideMenu={BlockHandle} />
      <SuggestionMenuController triggerCharacter="/" getItems={blocks} shouldOpen={opensBlocks} />
      <SuggestionMenuController triggerCharacter="@" getItems={references} shouldOpen={opensReferences} />
    </>
  );
}
