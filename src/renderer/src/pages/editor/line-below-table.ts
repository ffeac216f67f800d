import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";

type RowNode = NonNullable<ReturnType<PageEditor["prosemirrorState"]["doc"]["maybeChild"]>>;

const columnsOf = ({ children }: RowNode) => children.reduce((sum, { attrs }) => sum + attrs.colspan, 0);

function isInLastRow({ $head, empty }: PageEditor["prosemirrorState"]["selection"]): boolean {
  if (!empty || $head.parent.type.name !== "tableParagraph") return false;
  return $head.index(-3) + $head.node(-1).attrs.rowspan >= $head.node(-3).childCount;
}

function addLine(editor: PageEditor): true {
  const [line] = editor.insertBlocks([{ type: "paragraph" }], editor.getTextCursorPosition().block, "after");
  if (line) editor.setTextCursorPosition(line);
  return true;
}

/** The keys that lead on from cell to cell find none after the last ones, where the next words would run into them. */
export const lineBelowTable = createExtension({
  key: "line-below-table",
  keyboardShortcuts: {
    ArrowDown({ editor }) {
      const { prosemirrorState, prosemirrorView } = editor;
      if (!isInLastRow(prosemirrorState.selection) || !prosemirrorView.endOfTextblock("down")) return false;
      const { nextBlock, parentBlock } = editor.getTextCursorPosition();
      return !nextBlock && !parentBlock && addLine(editor);
    },
    Enter({ editor }) {
      const { selection } = editor.prosemirrorState;
      if (isInLastRow(selection)) return addLine(editor);
      // The table's own shortcut selects the words of the cell below, and the next letter would take their place.
      if (selection.$head.parent.type.name === "tableParagraph")
        queueMicrotask(() => {
          editor._tiptapEditor.commands.setTextSelection(editor.prosemirrorState.selection.to);
        });
      return false;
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
