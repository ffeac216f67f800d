import {
  BlockNoteSchema,
  createHeadingBlockSpec,
  createStyleSpecFromTipTapMark,
  defaultBlockSpecs,
  defaultInlineContentSpecs,
  defaultStyleSpecs,
} from "@blocknote/core";
import { namedCheckListItem } from "./check-list-item";
import { countingListItem } from "./numbered-list-item";
import { referenceSpec } from "./reference-spec";
import { withSigns } from "./typed-signs";
import { styleOfWords } from "./typed-styles";

const { paragraph, bulletListItem, quote, table, codeBlock } = defaultBlockSpecs;

// By itself, code takes no other style beside it, and a stored text that has one would not open.
const code = createStyleSpecFromTipTapMark(
  defaultStyleSpecs.code.implementation.mark.extend({ excludes: "" }),
  "boolean",
);

/** "> " makes one. In many languages, the library's other signs, such as «, begin what somebody says. */
const signedQuote: typeof quote = {
  ...quote,
  extensions: withSigns(quote.extensions, (rules) => rules.filter(({ find }) => find.test("> "))),
};

/** All that a page can hold. */
export const pageSchema = BlockNoteSchema.create({
  blockSpecs: {
    paragraph,
    heading: createHeadingBlockSpec({ allowToggleHeadings: false }),
    bulletListItem,
    numberedListItem: countingListItem,
    checkListItem: namedCheckListItem,
    quote: signedQuote,
    table,
    codeBlock,
  },
  inlineContentSpecs: { ...defaultInlineContentSpecs, reference: referenceSpec },
  styleSpecs: {
    ...defaultStyleSpecs,
    code,
    bold: styleOfWords("bold"),
    italic: styleOfWords("italic"),
    strike: styleOfWords("strike"),
  },
});

export type PageEditor = typeof pageSchema.BlockNoteEditor;
/** A block as the editor gives it. */
export type EditorBlock = typeof pageSchema.Block;
export type PartialEditorBlock = typeof pageSchema.PartialBlock;
