import { createExtension } from "@blocknote/core";

/**
 * Goes on in the row or column that the menu of a table adds. The cell beside it stays selected by itself, and the next letter
 * would take the place of its words.
 */
export const writeInAddedCells = createExtension(({ editor }) => ({
  key: "write-in-added-cells",
  mount() {
    const { _tiptapEditor: view } = editor;
    function follow({ transaction }: { transaction: typeof view.state.tr }) {
      const { selection, selectionSet, mapping, doc } = transaction;
      // What is pasted into cells selects them on purpose.
      if (selectionSet || !("$headCell" in selection)) return;
      mapping.maps[0]?.forEach((oldStart, oldEnd, start) => {
        const added = doc.resolve(start).nodeAfter?.type.name ?? "";
        if (oldStart !== oldEnd || !added.startsWith("table")) return;
        view.commands.setTextSelection(start + (added === "tableRow" ? 3 : 2));
      });
    }
    view.on("update", follow);
    return () => view.off("update", follow);
  },
}));
