import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";

/** Words that are selected within a line leave the keys to the toolbar that they bring up. */
function indents({ selection }: PageEditor["prosemirrorState"], ownLines: RegExp): boolean {
  const { $from, $to, empty } = selection;
  const { name } = $from.parent.type;
  if (!("$cursor" in selection) || name === "tableParagraph") return false;
  return empty ? ownLines.test(name) : !$from.sameParent($to);
}

/**
 * Indents the item or all the lines that are selected. Where none can be, or with the toolbar open, the keys would lead to a
 * button by themselves, and the next words with them.
 */
export const indentLines = createExtension(({ editor }) => ({
  key: "indent-lines",
  keyboardShortcuts: {
    Tab() {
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
