import { TableHandlesExtension } from "@blocknote/core/extensions";
import type { ContextMenuItem } from "@renderer/kit/context-menu";
import type { PageEditor } from "./editor-schema";

/** What the handles of a table offer for the row and the column of the cursor: only the mouse brings them up. */
export function tableMenu(editor: PageEditor): ContextMenuItem[] {
  const { node } = editor.prosemirrorView.domAtPos(editor.prosemirrorState.selection.from);
  const cell = (node instanceof Element ? node : node.parentElement)?.closest("td, th");
  const handles = editor.getExtension(TableHandlesExtension);
  if (!cell || !handles) return [];
  // The library works on the cell that it has seen the mouse over.
  cell.dispatchEvent(new MouseEvent("mousemove", { bubbles: true }));
  const { rowIndex = 0, colIndex = 0 } = handles.store.state ?? {};
  handles.hideHandlesIfNotFrozen();

  const labels = editor.dictionary.table_handle;
  const item = (label: string, action: () => unknown) => ({ id: label, label, action });
  const addRow = (side: "above" | "below") => () =>
    handles.addRowOrColumn(rowIndex, { orientation: "row", side });
  const addColumn = (side: "left" | "right") => () =>
    handles.addRowOrColumn(colIndex, { orientation: "column", side });
  return [
    item(labels.add_above_menuitem, addRow("above")),
    item(labels.add_below_menuitem, addRow("below")),
    item(labels.delete_row_menuitem, () => handles.removeRowOrColumn(rowIndex, "row")),
    item(labels.add_left_menuitem, addColumn("left")),
    item(labels.add_right_menuitem, addColumn("right")),
    item(labels.delete_column_menuitem, () => handles.removeRowOrColumn(colIndex, "column")),
  ];
}
