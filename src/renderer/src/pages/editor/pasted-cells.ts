import type { PageEditor } from "./editor-schema";

/** A cell with several paragraphs has a line for each. Without an end between them, their words would run together. */
export function withCellLines(html: string): string {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const line of body.querySelectorAll(":is(td, th) :is(p, div, li) + :is(p, div, li)"))
    line.prepend(body.ownerDocument.createElement("br"));
  return body.innerHTML;
}

/** Pasted right behind words, a table stands indented below them, where the keys that lead out of one don't reach. */
export function standBelow(
  editor: PageEditor,
  words: { id: string; type: string; children: unknown[] },
): void {
  const [table, ...others] = editor.getBlock(words.id)?.children ?? [];
  if (table?.type !== "table" || others.length + words.children.length > 0) return;
  if (words.type.endsWith("ListItem")) return;
  editor.setTextCursorPosition(table, "end");
  editor.unnestBlock();
}
