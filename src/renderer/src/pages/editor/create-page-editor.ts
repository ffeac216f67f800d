import { BlockNoteEditor } from "@blocknote/core";
import { en, zh } from "@blocknote/core/locales";
import { withoutPiledMarks } from "@renderer/util/piled-marks";
import { isSafeHref, type PageDocument } from "@shared/content/page-document";
import type { Translate } from "@shared/i18n/translate";
import { writeInAddedCells } from "./added-cells";
import { type PageEditor, type PartialEditorBlock, pageSchema } from "./editor-schema";
import { indentLines } from "./indent-lines";
import type { LineEnd } from "./joined-lines";
import { keepKeyboard } from "./keep-keyboard";
import { lineBelowTable } from "./line-below-table";
import { markdownHtml } from "./markdown-html";
import { hideMarkup, hideNames, isPageLink, withMarkup } from "./markdown-markup";
import { markdownParts } from "./markdown-parts";
import { normaliseDocument } from "./normalise-document";
import { pageStart } from "./page-start";
import { standBelow, withCellLines } from "./pasted-cells";
import { copiedCode, withCodeBlocks } from "./pasted-code";
import { dropForeignLooks } from "./pasted-looks";
import { insertReference, isInCode, pastedReference } from "./reference-items";
import { editorBlocks } from "./stored-document";
import { typedLinks } from "./typed-links";

/** What other programs keep about a file at its top. Its lines mean nothing when they are joined. */
const FRONT_MATTER = /^---\r?\n(?=[\w-]+:)((?:[^\r\n]+\r?\n)+?)---[ \t]*(?=\r?\n|$)/;

/** Copied from other programs, the plain text beside them has lost them, also where it could be taken for Markdown. */
const HAS_PARTS = /<(?:a|code|h[1-6]|li|table)[\s>]/i;

/** It would stand indented below an empty line. */
const WHOLE_PAGE = /^(<div [^>]*data-node-type="blockGroup" data-pm-slice=")0 0/;

const HAS_CELLS = /<t[dh][\s>]/i;
const TABLE_TAGS = /<\/?(?:table|thead|tbody|colgroup|col|tr|th|td)\b[^>]*>/gi;

/** A page that is stored as Markdown. */
function markdownBlocks(body: string, lineEnd: LineEnd): PartialEditorBlock[] {
  const written = body.replace(FRONT_MATTER, "```yaml\n$1```");
  const reader = BlockNoteEditor.create({ schema: pageSchema, links: { isValidLink: isPageLink } });
  return markdownParts(hideMarkup(written), lineEnd).flatMap(({ lines, plain }): PartialEditorBlock[] => {
    const text = lines.join("\n");
    if (plain) return [{ type: "codeBlock", props: { language: "" }, content: withMarkup(text) }];
    // The reader takes the tables of markup as they are, also those that the editor itself refuses.
    return editorBlocks(normaliseDocument(reader.tryParseHTMLToBlocks(markdownHtml(text))));
  });
}

/** A block that the user leaves alone stays as it is stored. */
function withoutPiles(blocks: PartialEditorBlock[]): PartialEditorBlock[] {
  const text = JSON.stringify(blocks);
  const drawable = withoutPiledMarks(text);
  return drawable === text ? blocks : JSON.parse(drawable);
}

interface PageContent {
  document: PageDocument | null;
  /** Counts only without a document. */
  body: string;
  lineEnd?: LineEnd;
  placeholder: string;
  language: string;
}

export function createPageEditor(content: PageContent, t: Translate): PageEditor {
  const { document, body, lineEnd = " ", placeholder, language } = content;
  const blocks = withoutPiles(document ? editorBlocks(document) : body ? markdownBlocks(body, lineEnd) : []);
  const texts = language.startsWith("zh") ? zh : en;
  return BlockNoteEditor.create({
    schema: pageSchema,
    animations: false,
    extensions: [
      lineBelowTable,
      indentLines(),
      writeInAddedCells(),
      typedLinks(),
      keepKeyboard(),
      pageStart(),
    ],
    initialContent: blocks.length > 0 ? blocks : undefined,
    dictionary: {
      ...texts,
      placeholders: { ...texts.placeholders, default: placeholder, emptyDocument: placeholder },
    },
    domAttributes: {
      editor: { role: "textbox", "aria-multiline": "true", "aria-label": t("workspacePages.editor") },
    },
    // Clicks are the view's business, since not all of them come by here.
    links: { isValidLink: isSafeHref, onClick: () => true },
    pasteHandler({ event, editor, defaultPasteHandler }) {
      const reference = editor.isEditable && pastedReference(event, editor);
      if (reference) {
        insertReference(editor, reference, t("contentReferences.reference"));
        return true;
      }
      const text = event.clipboardData?.getData("text/plain") ?? "";
      const parts = markdownParts(hideNames(hideMarkup(text)), "<br>");
      const copied = event.clipboardData?.getData("text/html") ?? "";
      const html = withCodeBlocks(copied);
      const isOnlyText = event.clipboardData?.types.every((type) => type === "text/plain");
      const own = event.clipboardData?.getData("blocknote/html").replace(WHOLE_PAGE, "$11 1");
      // One cell of a spreadsheet is no table, but words to write on from.
      const isOneCell = /<table[\s>]/i.test(html) && /^[^\t\n]+$/.test(text.trim());
      const code = copiedCode(text, copied, event.clipboardData?.getData("vscode-editor-data"));
      const { block } = editor.getTextCursorPosition();
      const pasteMarkdown = () =>
        editor.pasteHTML(markdownHtml(parts.flatMap(({ lines }) => lines).join("\n")));
      // The library's own reader, which it prefers to markup, would leave out "<String>" and the signs of `__init__`.
      editor.pasteMarkdown = pasteMarkdown;
      if (isInCode(editor) || parts.some(({ plain }) => plain)) editor.pasteText(text);
      else if (own) editor.pasteHTML(own, true);
      // Several lines stand as a block of their own, also behind words; a single one goes on in their line.
      else if (code) editor.pasteHTML(code, text.trim().includes("\n"));
      else if (isOnlyText) pasteMarkdown();
      else if (isOneCell) editor.pasteHTML(html.replace(TABLE_TAGS, ""));
      else if (HAS_CELLS.test(html)) editor.pasteHTML(withCellLines(html));
      else if (/<pre[^>]*><code/i.test(html)) editor.pasteHTML(html);
      else defaultPasteHandler({ prioritizeMarkdownOverHTML: !HAS_PARTS.test(html) });
      dropForeignLooks(editor);
      // The cells that were pasted stay selected, and the next letter would take their place.
      const { selection } = editor.prosemirrorState;
      if ("$headCell" in selection) editor._tiptapEditor.commands.setTextSelection(selection.to - 1);
      standBelow(editor, block);
      return true;
    },
  });
}
