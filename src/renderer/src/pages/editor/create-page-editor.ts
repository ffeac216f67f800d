import { BlockNoteEditor } from "@blocknote/core";
import { en, zh } from "@blocknote/core/locales";
import { withoutPiledMarks } from "@renderer/util/piled-marks";
import { isSafeHref, type PageDocument } from "@shared/content/page-document";
import type { Translate } from "@shared/i18n/translate";
import { writeInAddedCells } from "./added-cells";
import { copyAndCut } from "./copy-and-cut";
import { dropWords } from "./drop-words";
import { type PageEditor, type PartialEditorBlock, pageSchema } from "./editor-schema";
import { emptyLines } from "./empty-lines";
import { indentLines } from "./indent-lines";
import { lineBelowTable } from "./line-below-table";
import { linkForm } from "./link-form";
import { markdownDocument } from "./markup-blocks";
import { newerText } from "./newer-text";
import { pageStart } from "./page-start";
import { pasteIntoPage } from "./paste-into-page";
import { editorBlocks } from "./stored-document";
import { typedLinks } from "./typed-links";
import { typedSigns } from "./typed-signs";
import { typedStyles } from "./typed-styles";

/** A block that the user leaves alone stays as it is stored. */
const withoutPiles = (blocks: PartialEditorBlock[]): PartialEditorBlock[] =>
  JSON.parse(withoutPiledMarks(JSON.stringify(blocks)));

interface PageContent {
  document: PageDocument | null;
  /** Counts only without a document. */
  body: string;
  lineEnd?: string;
}

/** What the editor opens of a page. */
export const openedBlocks = ({ document, body, lineEnd = " " }: PageContent): PartialEditorBlock[] =>
  withoutPiles(editorBlocks(document ?? markdownDocument(body, lineEnd)));

interface EditorTexts {
  placeholder: string;
  language: string;
}

export function createPageEditor(content: PageContent & EditorTexts, t: Translate): PageEditor {
  const { placeholder, language } = content;
  const blocks = openedBlocks(content);
  const texts = language.startsWith("zh") ? zh : en;
  return BlockNoteEditor.create({
    schema: pageSchema,
    animations: false,
    extensions: [
      ...[lineBelowTable, dropWords(), emptyLines, indentLines(), writeInAddedCells(), pageStart()],
      ...[typedLinks(), typedStyles(), typedSigns(), linkForm(), copyAndCut(), newerText()],
    ],
    initialContent: blocks.length > 0 ? blocks : undefined,
    dictionary: {
      ...texts,
      placeholders: { ...texts.placeholders, default: placeholder, emptyDocument: placeholder },
    },
    domAttributes: {
      // From the side that its first letter says.
      block: { dir: "auto" },
      editor: { role: "textbox", "aria-multiline": "true", "aria-label": t("workspacePages.editor") },
    },
    // Clicks are the view's business, since not all of them come by here.
    links: { isValidLink: isSafeHref, onClick: () => true },
    // What is pasted has been read as Markdown before.
    _tiptapOptions: { enablePasteRules: false },
    pasteHandler: (paste) => pasteIntoPage(paste.event, paste.editor, t),
  });
}
