import { isCopiedCode } from "@renderer/util/clipboard";
import { isSafeHref, type PageDocument } from "@shared/content/page-document";
import { parseReferenceURL } from "@shared/content/reference-links";
import type { Translate } from "@shared/i18n/translate";
import { blockOf } from "@shared/markdown/markdown-blocks";
import { splitMarkdown } from "@shared/markdown/split-markdown";
import { addressesIn, addressIn, hrefOf } from "@shared/util/web-address";
import type { PageEditor } from "./editor-schema";
import { pastedBlocks } from "./pasted-blocks";
import { insertReference } from "./reference-items";
import { editorBlocks } from "./stored-document";

/** Copied up to the start of a line, which is empty there. */
const ENDS_LINE = /bn-inline-content"><\/\w+>(?:<\/div>)*$/;

/** The blocks that were copied in a page, in a form that the editor takes up whole. */
function ownBlocks(copied: string, isForLines: boolean): string {
  const { body } = new DOMParser().parseFromString(copied, "text/html");
  const group = body.querySelector<HTMLElement>(":scope > .bn-block-group");
  if (!group) return copied;
  if (isForLines && ENDS_LINE.test(copied))
    Array.from(body.querySelectorAll(".bn-block-outer")).at(-1)?.remove();
  // Indented lines that were copied without the one above them.
  const indented = body.querySelectorAll(".bn-block > .bn-block-group:first-child");
  for (const lines of indented) lines.closest(".bn-block-outer")?.replaceWith(...lines.children);
  const slice = group.dataset.pmSlice ?? "";
  // A whole page would stand indented below an empty line.
  group.dataset.pmSlice = indented.length > 0 ? slice.replace(/^\d+/, "3") : slice.replace(/^0 0/, "1 1");
  return body.innerHTML;
}

/** Lines that are marked with the arrow keys end before the first letter of the next one, which stays. */
function endOfMarked({ prosemirrorState: { doc, selection } }: PageEditor) {
  let { $from, $to: $end } = selection;
  if ($end.parentOffset > 0 || $end.parent.content.size === 0 || $from.sameParent($end)) return $end;
  do $end = doc.resolve($end.pos - 1);
  while (!$end.parent.inlineContent);
  return $end;
}

function isInWords(editor: PageEditor): boolean {
  const $end = endOfMarked(editor);
  return (
    editor.prosemirrorState.selection.$from.parentOffset > 0 || $end.parentOffset < $end.parent.content.size
  );
}

/** Words of one line, without a chip or a part of another address. */
function hasSelectedWords({ prosemirrorState: { doc, selection } }: PageEditor): boolean {
  const { $from, $to, from, to } = selection;
  const words = doc.textBetween(from, to, "\n", "\n");
  if (!$from.parent.inlineContent || !words.trim() || words.includes("\n")) return false;
  const line = $from.parent.textBetween(0, $from.parent.content.size, "", "\n");
  return !addressesIn(line).some(
    ({ start, address }) => start < $to.parentOffset && start + address.length > $from.parentOffset,
  );
}

/** Where the words lead that a text is pasted over, if it is an address. */
function pastedLink(text: string): string {
  const address = text.trim();
  const href = hrefOf(address);
  // Whole, also with a sign at its end that would close a sentence, as in "/wiki/Yahoo!".
  const isAddress = /^[!-~]+$/.test(address) ? addressIn(address) : addressIn(address) === address;
  return isAddress && isSafeHref(href) ? href : "";
}

/**
 * Pasted over whole lines, the first heading or list would lose its kind, or be indented below the empty line that they leave.
 * Tells whether any were marked.
 */
function clearLines(editor: PageEditor): boolean {
  const { empty, from } = editor.prosemirrorState.selection;
  if (empty || isInWords(editor)) return false;
  const lines = { from, to: endOfMarked(editor).pos };
  return editor._tiptapEditor.chain().setTextSelection(lines).deleteSelection().run();
}

/** Several lines stand above the one that they are pasted before. Their last one would run into its words. */
function pasteAbove(editor: PageEditor): void {
  const { $from, empty } = editor.prosemirrorState.selection;
  const { block } = editor.getTextCursorPosition();
  if (!empty || $from.parentOffset > 0 || $from.parent.content.size === 0 || block.type === "table") return;
  const [line] = editor.insertBlocks([{ type: "paragraph" }], block, "before");
  if (line) editor.setTextCursorPosition(line);
}

/** Lists, tables and the like stand below the words in whose line they are pasted, and what is written next below a table. */
function pasteBlocks(editor: PageEditor, blocks: PageDocument, isInTable: boolean): void {
  // Such as a picture, which a page can't hold.
  if (blocks.length === 0) return;
  if (!isInTable) clearLines(editor);
  if (blocks.length > 1) pasteAbove(editor);
  const line = isInTable ? [] : [blockOf("paragraph", [])];
  const below = isInWords(editor) && blocks[0]?.type !== "paragraph" ? [...line, ...blocks] : blocks;
  const lines = blocks.at(-1)?.type === "table" ? [...below, ...line] : below;
  // How many of its parts are open to the words beside them.
  const start = lines[0]?.type === "paragraph" ? 3 : 1;
  const end = /table|codeBlock/.test(lines.at(-1)?.type ?? "") || lines.at(-1)?.children.length ? 1 : 3;
  const slice = isInTable ? "<div " : `<div data-pm-slice="${start} ${end} []" `;
  editor.pasteHTML(editor.blocksToFullHTML(editorBlocks(lines)).replace("<div ", slice), true);
}

/** Leaves the caret behind what is pasted. */
export function pasteIntoPage(event: ClipboardEvent, editor: PageEditor, t: Translate): boolean {
  // The editor hears of a caret that was just moved a moment later.
  document.dispatchEvent(new Event("selectionchange"));
  const read = (type: string) => event.clipboardData?.getData(type) ?? "";
  const text = read("text/plain");
  const own = read("blocknote/html");
  const reference = parseReferenceURL(text);
  const link = pastedLink(text);
  const { type } = editor.getTextCursorPosition().block;
  const isInTable = type === "table";
  // Code takes text only, and a cell has no lists to keep numbers.
  if (type === "codeBlock") {
    if (text) editor.pasteText(text);
  } else if (reference) insertReference(editor, reference, t("contentReferences.reference"));
  else if (link && hasSelectedWords(editor)) {
    editor.createLink(link);
    editor._tiptapEditor.commands.setTextSelection(editor.prosemirrorState.selection.to);
  } else if (own && !(isInTable && read("text/html").includes("<ol"))) {
    const isForLines = !isInTable && clearLines(editor);
    if (own.includes("bn-block-outer") && !ENDS_LINE.test(own)) pasteAbove(editor);
    editor.pasteHTML(ownBlocks(own, isForLines), true);
  } else if (!isCopiedCode(text) && splitMarkdown(text).some(({ kind }) => kind === "plain"))
    editor.pasteText(text);
  else {
    // A whole line.
    if (text.endsWith("\n")) pasteAbove(editor);
    pasteBlocks(editor, pastedBlocks(read, isInTable || isInWords(editor), isInTable), isInTable);
  }
  // The cells that were pasted stay selected, and the next letter would take their place.
  const { selection } = editor.prosemirrorState;
  if ("$headCell" in selection) editor._tiptapEditor.commands.setTextSelection(selection.to - 1);
  return true;
}
