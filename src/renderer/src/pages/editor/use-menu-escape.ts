import { SuggestionMenu } from "@blocknote/core/extensions";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useEscape } from "@renderer/kit/use-escape";
import { useEffect, useLayoutEffect, useRef } from "react";
import { flushSync } from "react-dom";
import type { PageEditor } from "./editor-schema";

const blockOf = (editor: PageEditor) => editor.getTextCursorPosition().block.id;

/** Not once something was chosen, which takes the place of the sign and what was typed behind it. */
function isSignLeft(editor: PageEditor): boolean {
  const { triggerCharacter = "", query = "" } = editor.getExtension(SuggestionMenu)?.store.state ?? {};
  const { $from } = editor.prosemirrorState.selection;
  return $from.parent.textBetween(0, $from.parentOffset, null, "\n").endsWith(triggerCharacter + query);
}

/**
 * Escape closes an open menu. One that finds nothing closes by itself, and whoever presses Escape then still means the menu:
 * the text keeps the focus that Escape takes from it otherwise.
 */
export function useMenuEscape(editor: PageEditor, isOpen: boolean): void {
  const wasOpen = useRef(false);
  /** The block in which a menu has closed by itself. */
  const left = useRef<string>(undefined);
  useEscape(() => {
    flushSync(() => editor.getExtension(SuggestionMenu)?.closeMenu());
    left.current = undefined;
  }, isOpen);
  useLayoutEffect(() => {
    if (wasOpen.current && !isOpen) left.current = isSignLeft(editor) ? blockOf(editor) : undefined;
    wasOpen.current = isOpen;
  }, [editor, isOpen]);
  useEffect(() => {
    function keepFocus(event: KeyboardEvent) {
      if (event.key !== "Escape" || isImeComposing(event)) return;
      const isMeant = left.current === blockOf(editor);
      left.current = undefined;
      if (!isMeant) return;
      event.preventDefault();
      event.stopPropagation();
    }
    const { domElement } = editor;
    domElement?.addEventListener("keydown", keepFocus, true);
    return () => domElement?.removeEventListener("keydown", keepFocus, true);
  }, [editor]);
}
