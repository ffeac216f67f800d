import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";

/** Words within a line leave the keys to the toolbar that they bring up. */
function hasLines({ selection }: PageEditor["prosemirrorState"]): boolean {
  const { $from, $to } = selection;
  return "$cursor" in selection && !$from.sameParent($to) && $from.parent.type.name !== "tableParagraph";
}

/** Indents all the lines that are selected. By itself, the key would lead to the toolbar, whose buttons take the next words. */
export const indentLines = createExtension(({ editor }) => ({
  key: "indent-lines",
  keyboardShortcuts: {
    Tab() {
      if (!hasLines(editor.prosemirrorState)) return false;
      editor.nestBlock();
      return true;
    },
    "Shift-Tab"() {
      if (!hasLines(editor.prosemirrorState)) return false;
      editor.unnestBlock();
      return true;
    },
  },
}));
