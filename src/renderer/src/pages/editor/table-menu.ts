import { TableHandlesExtension } from "@blocknote/core/extensions";
import type { ContextMenuItem } from "@renderer/kit/context-menu";
import type { PageEditor } from "./editor-schema";

/** What the handles of a table offer for the row and the column of the cursor: only the mouse brings them up. */
export function tableMenu(editor: PageEditor): ContextMenuItem[] {
  const { node } = editor.prosemirrorView.domAtPos(editor.prosemirrorState.selection.from);
  const cell = (node instanceof Element ? node : node.parentElement)?.closest("td, th");
  const handles = editor.getExtension(TableHandlesExtension);
  if (!cell || !handles) return [];

  const labels = editor.dictionary.table_handle;
  const item = (label: string, change: (row: number, column: number) => unknown) => ({
    id: label,
    label,
    action() {
      // The library works on the cell that it saw the mouse over last, which may cross another table on its way to the menu.
      cell.dispatchEvent(new MouseEvent("mousemove", { bubbles: true }));
      const { rowIndex = 0, colIndex = 0 } = handles.store.state ?? {};
      change(rowIndex, colIndex);
      // Not before: hidden, they would not notice that their row is gone.
      handles.hideHandlesIfNotFrozen();
    },
  });
  const addRow = (side: "above" | "below") => (row: number) =>
    handles.addRowOrColumn(row, { orientation: "row", side });
  const addColumn = (side: "left" | "right") => (_: number, column: number) =>
    handles.addRowOrColumn(column, { orientation: "column", side });
  return [
    item(labels.add_above_menuitem, addRow("above")),
    item(labels.add_below_menuitem, addRow("below")),
    item(labels.delete_row_menuitem, (row) => handles.removeRowOrColumn(row, "row")),
    item(labels.add_left_menuitem, addColumn("left")),
    item(labels.add_right_menuitem, addColumn("right")),
    item(labels.delete_column_menuitem, (_, column) => handles.removeRowOrColumn(column, "column")),
  ];
}
