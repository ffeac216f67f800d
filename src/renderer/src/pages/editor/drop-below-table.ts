import { createExtension } from "@blocknote/core";
import { giveOwnIds } from "./own-ids";

/** Several lines that are dropped on a cell stand below its table. The library would tear that in two for them. */
export const dropBelowTable = createExtension(({ editor }) => ({
  key: "drop-below-table",
  mount() {
    editor.prosemirrorView.setProps({
      handleDrop(view, { clientX: left, clientY: top, dataTransfer }, slice, isMoved) {
        const { doc, tr } = view.state;
        const $place = doc.resolve(view.posAtCoords({ left, top })?.pos ?? 0);
        const hasLines = slice.content.textBetween(0, slice.content.size, "\n").includes("\n");
        // A block that is dragged by its handle goes between others by itself.
        const isBlock = dataTransfer?.types.includes("blocknote/html");
        if ($place.parent.type.name !== "tableParagraph" || !hasLines || isBlock) return false;
        let { depth } = $place;
        while ($place.node(depth).type.name !== "blockContainer") depth--;
        if (isMoved) tr.deleteSelection();
        const below = tr.mapping.map($place.after(depth));
        const rest = tr.doc.content.size - below;
        view.dispatch(tr.replaceRange(below, below, slice));
        giveOwnIds(editor);
        const { doc: changed } = view.state;
        const last = changed.resolve(changed.content.size - rest).nodeBefore;
        if (last) editor.setTextCursorPosition(last.attrs.id, "end");
        return true;
      },
    });
  },
}));
