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
import { hideMarkup, isPageLink, withMarkup } from "./markdown-markup";
import { markdownParts } from "./markdown-parts";
import { normaliseDocument } from "./normalise-document";
import { pageStart } from "./page-start";
import { pasteIntoPage, pasteMarkdown } from "./paste-into-page";
import { editorBlocks } from "./stored-document";
import { typedLinks } from "./typed-links";

/** What other programs keep about a file at its top. Its lines mean nothing when they are joined. */
const FRONT_MATTER = /^---\r?\n(?=[\w-]+:)((?:[^\r\n]+\r?\n)+?)---[ \t]*(?=\r?\n|$)/;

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
  const editor = BlockNoteEditor.create({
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
    // What is pasted has been read as Markdown before.
    _tiptapOptions: { enablePasteRules: false },
    pasteHandler: (paste) => pasteIntoPage(paste, t),
  });
  // The library's own reader, which it prefers to some markup, would leave out "<String>" and the signs of `__init__`.
  editor.pasteMarkdown = (text) => pasteMarkdown(editor, text);
  return editor;
}
