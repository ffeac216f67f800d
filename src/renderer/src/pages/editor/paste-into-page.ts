import type { Translate } from "@shared/i18n/translate";
import type { PageEditor } from "./editor-schema";
import { markdownHtml } from "./markdown-html";
import { hideMarkup, hideNames } from "./markdown-markup";
import { markdownParts } from "./markdown-parts";
import { standBelow, withCellLines } from "./pasted-cells";
import { copiedCode, withCodeBlocks } from "./pasted-code";
import { dropForeignLooks } from "./pasted-looks";
import { insertReference, isInCode, pastedReference } from "./reference-items";

/** Copied from other programs, the plain text beside them has lost them, also where it could be taken for Markdown. */
const HAS_PARTS = /<(?:a|code|h[1-6]|li|table)[\s>]/i;
const HAS_CODE_BLOCKS = /<pre[^>]*><code/i;
const HAS_CELLS = /<t[dh][\s>]/i;
const TABLE_TAGS = /<\/?(?:table|thead|tbody|colgroup|col|tr|th|td)\b[^>]*>/gi;

/** One cell of a spreadsheet is no table, but words to write on from. */
const isOneCell = (html: string, text: string) => /<table[\s>]/i.test(html) && /^[^\t\n]+$/.test(text.trim());

/** It would stand indented below an empty line. */
const WHOLE_PAGE = /^(<div [^>]*data-node-type="blockGroup" data-pm-slice=")0 0/;

const pastedParts = (text: string) => markdownParts(hideNames(hideMarkup(text)), "<br>");

function pasteParts(editor: PageEditor, parts: ReturnType<typeof pastedParts>): void {
  editor.pasteHTML(markdownHtml(parts.flatMap(({ lines }) => lines).join("\n")));
}

export const pasteMarkdown = (editor: PageEditor, text: string): void =>
  pasteParts(editor, pastedParts(text));

interface Paste {
  event: ClipboardEvent;
  editor: PageEditor;
  /** The library's own way. */
  defaultPasteHandler(context: { prioritizeMarkdownOverHTML: boolean }): boolean | undefined;
}

/** In the form that keeps most of what was copied. */
function pasteBestForm({ event, editor, defaultPasteHandler }: Paste): unknown {
  const read = (type: string) => event.clipboardData?.getData(type) ?? "";
  const text = read("text/plain");
  const parts = pastedParts(text);
  if (isInCode(editor) || parts.some(({ plain }) => plain)) return editor.pasteText(text);

  const own = read("blocknote/html");
  if (own) return editor.pasteHTML(own.replace(WHOLE_PAGE, "$11 1"), true);

  const copied = read("text/html");
  const code = copiedCode(text, copied, read("vscode-editor-data"));
  // Several lines stand as a block of their own, also behind words; a single one goes on in their line.
  if (code) return editor.pasteHTML(code, text.trim().includes("\n"));

  const isOnlyText = event.clipboardData?.types.every((type) => type === "text/plain");
  if (isOnlyText) return pasteParts(editor, parts);

  const html = withCodeBlocks(copied);
  if (isOneCell(html, text)) return editor.pasteHTML(html.replace(TABLE_TAGS, ""));
  if (HAS_CELLS.test(html)) return editor.pasteHTML(withCellLines(html));
  if (HAS_CODE_BLOCKS.test(html)) return editor.pasteHTML(html);
  return defaultPasteHandler({ prioritizeMarkdownOverHTML: !HAS_PARTS.test(html) });
}

/** Leaves the page with what it can hold, and the caret behind it. */
export function pasteIntoPage(paste: Paste, t: Translate): boolean {
  const { event, editor } = paste;
  const reference = editor.isEditable && pastedReference(event, editor);
  if (reference) {
    insertReference(editor, reference, t("contentReferences.reference"));
    return true;
  }
  const { block } = editor.getTextCursorPosition();
  pasteBestForm(paste);
  dropForeignLooks(editor);
  // The cells that were pasted stay selected, and the next letter would take their place.
  const { selection } = editor.prosemirrorState;
  if ("$headCell" in selection) editor._tiptapEditor.commands.setTextSelection(selection.to - 1);
  standBelow(editor, block);
  return true;
}
