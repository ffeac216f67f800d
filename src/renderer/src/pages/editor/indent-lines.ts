import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";

/** Words that are selected within a line leave the keys to the toolbar that they bring up. */
function indents({ selection }: PageEditor["prosemirrorState"], ownLines: RegExp): boolean {
  const { $from, $to, empty } = selection;
  const { name } = $from.parent.type;
  if (!("$cursor" in selection) || name === "tableParagraph") return false;
  return empty ? ownLines.test(name) : !$from.sameParent($to);
}

/** Lines of code that are selected. The library would put the blanks in their place, and Shift+Tab would leave the text. */
function indentCode(editor: PageEditor, isBack = false): boolean {
  const { $from, $to, empty } = editor.prosemirrorState.selection;
  if (empty || !$from.sameParent($to) || $from.parent.type.name !== "codeBlock") return false;
  editor.transact((transaction) => {
    let start = $from.start();
    for (const line of $from.parent.textContent.split("\n")) {
      const isSelected = start < $to.pos && start + line.length >= $from.pos;
      const place = transaction.mapping.map(start);
      const indent = line.length - line.replace(/^(\t| {1,2})/, "").length;
      if (isSelected && isBack) transaction.delete(place, place + indent);
      else if (isSelected) transaction.insertText("  ", place);
      start += line.length + 1;
    }
  });
  return true;
}

/**
 * Indents the item or all the lines that are selected. Where none can be, or with the toolbar open, the keys would lead to a
 * button by themselves, and the next words with them.
 */
export const indentLines = createExtension(({ editor }) => ({
  key: "indent-lines",
  runsBefore: ["code-block-keyboard-shortcuts"],
  keyboardShortcuts: {
    Tab() {
      if (indentCode(editor)) return true;
      // An empty page is left by it as any other field is, and a written one by Shift+Tab.
      const isWritten = editor.prosemirrorState.selection.$from.parent.content.size > 0;
      if (!indents(editor.prosemirrorState, isWritten ? /^(?!codeBlock$)/ : /ListItem$/)) return false;
      editor.nestBlock();
      return true;
    },
    "Shift-Tab"() {
      if (indentCode(editor, true)) return true;
      if (!indents(editor.prosemirrorState, /ListItem$|^codeBlock$/)) return false;
      editor.unnestBlock();
      return true;
    },
  },
}));
