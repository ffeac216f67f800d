import {
  BlockNoteSchema,
  createHeadingBlockSpec,
  createStyleSpecFromTipTapMark,
  defaultBlockSpecs,
  defaultInlineContentSpecs,
  defaultStyleSpecs,
} from "@blocknote/core";
import { namedCheckListItem } from "./check-list-item";
import { referenceSpec } from "./reference-spec";

const { paragraph, bulletListItem, numberedListItem, quote, table, codeBlock } = defaultBlockSpecs;

// By itself, code takes no other style beside it, and a stored text that has one would not open.
const code = createStyleSpecFromTipTapMark(
  defaultStyleSpecs.code.implementation.mark.extend({ excludes: "" }),
  "boolean",
);

// By itself, "2 * 3 * 4" becomes an emphasis, which takes its signs away. Those of one stand right at its words.
const italic = createStyleSpecFromTipTapMark(
  defaultStyleSpecs.italic.implementation.mark.extend({
    addInputRules() {
      const rules = this.parent?.() ?? [];
      for (const rule of rules) {
        const { handler } = rule;
        rule.handler = (typed) => (/^\s|\s$/.test(typed.match.at(-1) ?? "") ? null : handler(typed));
      }
      return rules;
    },
    // What is pasted has been read as Markdown before.
    addPasteRules: () => [],
  }),
  "boolean",
);

/** All that a page can hold. */
export const pageSchema = BlockNoteSchema.create({
  blockSpecs: {
    paragraph,
    heading: createHeadingBlockSpec({ allowToggleHeadings: false }),
    bulletListItem,
    numberedListItem,
    checkListItem: namedCheckListItem,
    quote,
    table,
    codeBlock,
  },
  inlineContentSpecs: { ...defaultInlineContentSpecs, reference: referenceSpec },
  styleSpecs: { ...defaultStyleSpecs, code, italic },
});

export type PageEditor = typeof pageSchema.BlockNoteEditor;
/** A block as the editor gives it. */
export type EditorBlock = typeof pageSchema.Block;
export type PartialEditorBlock = typeof pageSchema.PartialBlock;
