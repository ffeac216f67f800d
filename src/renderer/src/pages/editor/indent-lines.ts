import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";

/** Words that are selected within a line leave the keys to the toolbar that they bring up. */
function indents({ selection }: PageEditor["prosemirrorState"], ownLines: RegExp): boolean {
  const { $from, $to, empty } = selection;
  const { name } = $from.parent.type;
  if (!("$cursor" in selection) || name === "tableParagraph") return false;
  return empty ? ownLines.test(name) : !$from.sameParent($to);
}

/** Lines of code that are selected. The library would put the blanks in their place. */
function indentCode(editor: PageEditor): boolean {
  const { $from, $to, empty } = editor.prosemirrorState.selection;
  if (empty || !$from.sameParent($to) || $from.parent.type.name !== "codeBlock") return false;
  editor.transact((transaction) => {
    let start = $from.start();
    for (const { length } of $from.parent.textContent.split("\n")) {
      const isSelected = start < $to.pos && start + length >= $from.pos;
      if (isSelected) transaction.insertText("  ", transaction.mapping.map(start));
      start += length + 1;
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
      if (!indents(editor.prosemirrorState, /ListItem$|^codeBlock$/)) return false;
      editor.unnestBlock();
      return true;
    },
  },
}));
