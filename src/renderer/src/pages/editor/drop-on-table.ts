import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";
import { giveOwnIds } from "./own-ids";

type Place = PageEditor["prosemirrorState"]["selection"]["$from"];

/** In the cell, or else above or below the block that is there. */
function placeFor($dropped: Place, hasLines: boolean): number {
  const { pos, parent, parentOffset } = $dropped;
  const { name } = parent.type;
  // Beside the words of a cell.
  if (!hasLines && /Cell|Header/.test(name)) return parentOffset > 0 ? pos - 1 : pos + 1;
  let { depth } = $dropped;
  while ($dropped.node(depth).type.name !== "blockContainer") depth--;
  return name === "table" && parentOffset === 0 ? $dropped.before(depth) : $dropped.after(depth);
}

/**
 * Words that are dropped on a cell go into it, also beside what it says. Lines stand below the table, and cells below the line
 * that they are dropped on. The library would tear the table or the line in two for them.
 */
export const dropOnTable = createExtension(({ editor }) => ({
  key: "drop-on-table",
  mount() {
    editor.prosemirrorView.setProps({
      handleDrop(view, { clientX: left, clientY: top, dataTransfer }, slice, isMoved) {
        const { doc, tr } = view.state;
        const $dropped = doc.resolve(view.posAtCoords({ left, top })?.pos ?? 0);
        const { name } = $dropped.parent.type;
        const hasLines = slice.content.textBetween(0, slice.content.size, "\n").includes("\n");
        const hasCells = slice.content.firstChild?.type.name.startsWith("table");
        const isInWords = name === "tableParagraph" && !hasLines;
        // A block that is dragged by its handle goes between others by itself.
        const isBlock = dataTransfer?.types.includes("blocknote/html");
        if (isBlock || isInWords || !(hasCells || name.startsWith("table"))) return false;
        if (isMoved) tr.deleteSelection();
        const start = tr.mapping.map(placeFor($dropped, hasLines));
        const rest = tr.doc.content.size - start;
        view.dispatch(tr.replaceRange(start, start, slice));
        giveOwnIds(editor);
        const { doc: changed } = view.state;
        const end = changed.content.size - rest;
        const last = changed.resolve(end).nodeBefore;
        if (last?.attrs.id) editor.setTextCursorPosition(last.attrs.id, "end");
        else editor._tiptapEditor.commands.setTextSelection({ from: start, to: end });
        return true;
      },
    });
  },
}));
