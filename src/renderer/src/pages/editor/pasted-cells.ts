import type { PageEditor } from "./editor-schema";

const LINES = "p, div, ul, ol, li, h1, h2, h3, h4, h5, h6";
const isBlank = (node: Node) => node instanceof Text && !node.data.trim();

/** What stands beside a line in its cell, past the blanks of the markup. */
function beside(line: Node, side: "previousSibling" | "nextSibling"): Node | null {
  const node = line[side];
  return node && isBlank(node) ? beside(node, side) : node;
}

/** A cell with several paragraphs has a line for each. Without an end between them, their words would run together. */
export function withCellLines(html: string): string {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const line of body.querySelectorAll(`:is(td, th) :is(${LINES})`)) {
    // At the end of a line, it shows nothing.
    if (line.lastChild?.nodeName === "BR") line.lastChild.remove();
    const [above, below] = [beside(line, "previousSibling"), beside(line, "nextSibling")];
    if (above && above.nodeName !== "BR") line.before(body.ownerDocument.createElement("br"));
    if (below && below.nodeName !== "BR" && !(below instanceof Element && below.matches(LINES)))
      line.after(body.ownerDocument.createElement("br"));
  }
  return body.innerHTML;
}

/** Pasted right behind words, a table stands indented below them, where the keys that lead out of one don't reach. */
export function standBelow(
  editor: PageEditor,
  words: { id: string; type: string; children: unknown[] },
): void {
  const pasted = editor.getBlock(words.id)?.children ?? [];
  if (pasted[0]?.type !== "table" || words.children.length > 0) return;
  if (words.type.endsWith("ListItem")) return;
  const { block } = editor.getTextCursorPosition();
  const { parentOffset } = editor.prosemirrorState.selection.$head;
  // From the last one on: what stands below one would go along with it.
  for (const each of pasted.toReversed()) {
    editor.setTextCursorPosition(each);
    editor.unnestBlock();
  }
  editor.setTextCursorPosition(block, block.type === "table" ? "end" : "start");
  if (block.type === "table") return;
  editor._tiptapEditor.commands.setTextSelection(editor.prosemirrorState.selection.from + parentOffset);
}
