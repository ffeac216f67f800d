import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";

type RowNode = NonNullable<ReturnType<PageEditor["prosemirrorState"]["doc"]["maybeChild"]>>;

const columnsOf = ({ children }: RowNode) => children.reduce((sum, { attrs }) => sum + attrs.colspan, 0);

/**
 * Where a table ends the page, the arrow key finds no line below it, and would go on in the last cell. So would Tab,
 * which leads from cell to cell, in any table: after the last one it adds a row.
 */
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
    Tab({ editor }) {
      const { $head } = editor.prosemirrorState.selection;
      if ($head.parent.type.name !== "tableParagraph") return false;
      const [table, row] = [$head.node(-3), $head.node(-2)];
      const isLastCell = $head.indexAfter(-3) === table.childCount && $head.indexAfter(-2) === row.childCount;
      // A cell that reaches down from another row would end below the table.
      if (!isLastCell || !table.firstChild || columnsOf(row) !== columnsOf(table.firstChild)) return false;
      // Below its head, a table has plain cells.
      const plain = table.childCount === 1 ? row.type.schema.nodes.tableCell : undefined;
      const cells = row.children.flatMap(
        ({ type, attrs: { colspan, colwidth } }) =>
          (plain ?? type).createAndFill({ colspan, colwidth }) ?? [],
      );
      editor.transact((transaction) => transaction.insert($head.after(-2), row.type.create(null, cells)));
      // The table's own shortcut goes there.
      return false;
    },
  },
});
