import { createExtension } from "@blocknote/core";
import type { PageEditor } from "./editor-schema";
import { giveOwnIds } from "./own-ids";

type Place = PageEditor["prosemirrorState"]["selection"]["$from"];
type PageNode = PageEditor["prosemirrorState"]["doc"];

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

/** The lines below one that was not dragged with them. */
function indentedLines(block: PageNode | null | undefined): PageNode | undefined {
  const first = block?.firstChild;
  return first?.type.name === "blockGroup" ? first : undefined;
}

/** Whether the first lines are indented, and others not. */
function isUneven(lines: PageNode): boolean {
  const indented = indentedLines(lines.firstChild);
  return !!indented && (lines.childCount > 1 || isUneven(indented));
}

const wholeLines = (lines: PageNode): PageNode[] =>
  lines.children.flatMap((block) => {
    const indented = indentedLines(block);
    return indented ? wholeLines(indented) : block;
  });

/**
 * Words that are dropped on a cell go into it, also beside what it says. Lines stand below the table, and cells below the line
 * that they are dropped on. The library would tear the table or the line in two for them. So do lines that begin with an indented
 * one: it would lose those that are not.
 */
export const dropWords = createExtension(({ editor }) => ({
  key: "drop-words",
  mount() {
    editor.prosemirrorView.setProps({
      handleDrop(view, { clientX: left, clientY: top, dataTransfer }, slice, isMoved) {
        const { doc, tr, selection } = view.state;
        const dropped = view.posAtCoords({ left, top })?.pos ?? 0;
        const { name } = doc.resolve(dropped).parent.type;
        const { firstChild: lines } = slice.content;
        const hasLines = slice.content.textBetween(0, slice.content.size, "\n").includes("\n");
        const hasCells = lines?.type.name.startsWith("table");
        const isInWords = name === "tableParagraph" && !hasLines;
        // A block that is dragged by its handle goes between others by itself.
        const isBlock = dataTransfer?.types.includes("blocknote/html");
        if (!lines || isBlock) return false;
        // Let go over themselves, they stay as they are.
        if (isMoved && selection.from <= dropped && dropped <= selection.to) return true;
        if (isInWords) return false;
        if (!hasCells && !name.startsWith("table") && !isUneven(lines)) return false;
        if (isMoved) tr.deleteSelection();
        const start = placeFor(tr.doc.resolve(tr.mapping.map(dropped)), hasLines);
        const rest = tr.doc.content.size - start;
        if (hasLines && !hasCells) tr.insert(start, wholeLines(lines));
        else tr.replaceRange(start, start, slice);
        view.dispatch(tr);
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
