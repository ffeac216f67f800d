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

const { paragraph, bulletListItem, quote, table, codeBlock } = defaultBlockSpecs;

// By itself, code takes no other style beside it, and a stored text that has one would not open.
const code = createStyleSpecFromTipTapMark(
  defaultStyleSpecs.code.implementation.mark.extend({ excludes: "" }),
  "boolean",
);

const NAME_IN_CODE = /^\s?__[a-z]+__$/;

/**
 * By itself, "2 * 3 * 4" becomes an emphasis, which takes its signs away, and so do "`*args` and `*more`" and `__init__`. The signs
 * of a style stand right at its words, and outside of code.
 */
function styleOfWords(name: "bold" | "italic" | "strike") {
  const mark = defaultStyleSpecs[name].implementation.mark.extend({
    addInputRules() {
      const rules = this.parent?.() ?? [];
      for (const rule of rules) {
        const { handler } = rule;
        rule.handler = (typed) => {
          const { state, range, match } = typed;
          const isText =
            /^\s|\s$/.test(match.at(-1) ?? "") ||
            NAME_IN_CODE.test(match[0]) ||
            state.doc.rangeHasMark(range.from, range.to, state.schema.mark("code"));
          return isText ? null : handler(typed);
        };
      }
      return rules;
    },
  });
  return createStyleSpecFromTipTapMark(mark, "boolean");
}

/** All that a page can hold. */
export const pageSchema = BlockNoteSchema.create({
  blockSpecs: {
    paragraph,
    heading: createHeadingBlockSpec({ allowToggleHeadings: false }),
    bulletListItem,
    numberedListItem: countingListItem,
    checkListItem: namedCheckListItem,
    quote,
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
