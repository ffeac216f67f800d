import { createExtension } from "@blocknote/core";

/** Where a table ends the page, the arrow key finds no line below it, and would go on in the last cell. */
export const lineBelowTable = createExtension({
  key: "line-below-table",
  keyboardShortcuts: {
    ArrowDown({ editor }) {
      const { $head, empty } = editor.prosemirrorState.selection;
      const isInCell = empty && $head.parent.type.name === "tableParagraph";
      if (!isInCell || !editor.prosemirrorView.endOfTextblock("down")) return false;
      const table = $head.node(-3);
      const lastRow = $head.index(-3) + $head.node(-1).attrs.rowspan;
      const { block, nextBlock, parentBlock } = editor.getTextCursorPosition();
      if (lastRow < table.childCount || nextBlock || parentBlock) return false;
      const [line] = editor.insertBlocks([{ type: "paragraph" }], block, "after");
      if (line) editor.setTextCursorPosition(line);
      return true;
    },
  },
});
