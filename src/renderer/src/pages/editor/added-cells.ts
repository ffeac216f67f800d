import { createExtension } from "@blocknote/core";

/**
 * Goes on in the row or column that the menu of a table adds, and behind the words beside a column that it deletes. The cell
 * beside it stays selected by itself, and the next letter would take the place of its words.
 */
export const writeInAddedCells = createExtension(({ editor }) => ({
  key: "write-in-added-cells",
  mount() {
    const { _tiptapEditor: view } = editor;
    function follow({ transaction }: { transaction: typeof view.state.tr }) {
      const { selection, selectionSet, mapping, doc } = transaction;
      // What is pasted into cells selects them on purpose.
      if (selectionSet || !("$headCell" in selection)) return;
      mapping.maps[0]?.forEach((oldStart, oldEnd, start, end) => {
        const { parent, nodeAfter } = doc.resolve(start);
        if (start === end && parent.type.name === "tableRow")
          view.commands.setTextSelection(selection.to - 1);
        const added = nodeAfter?.type.name ?? "";
        if (oldStart !== oldEnd || !added.startsWith("table")) return;
        view.commands.setTextSelection(start + (added === "tableRow" ? 3 : 2));
      });
    }
    /** A block is selected as a whole by its move, also by one that is taken back, and would take no letters. */
    function leaveBlock() {
      const { selection } = editor.prosemirrorState;
      if (("node" in selection || "nodes" in selection) && !selection.$from.parent.inlineContent)
        editor.setTextCursorPosition(editor.getTextCursorPosition().block, "end");
    }
    view.on("update", follow).on("update", leaveBlock).on("focus", leaveBlock);
    return () => void view.off("update", follow).off("update", leaveBlock).off("focus", leaveBlock);
  },
}));
