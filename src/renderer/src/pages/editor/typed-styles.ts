import { createExtension, createStyleSpecFromTipTapMark, defaultStyleSpecs } from "@blocknote/core";

const NAME_IN_CODE = /^\s?__[a-z]+__$/;

/**
 * By itself, "2 * 3 * 4" becomes an emphasis, which takes its signs away, and so do "`*args` and `*more`" and `__init__`. The signs
 * of a style stand right at its words, and outside of code.
 */
export function styleOfWords(name: "bold" | "italic" | "strike") {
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

/** What goes on behind the last sign of a style was none, as in "_id to user_id"; bold words may end within one. */
const GOES_ON = /^[\p{sc=Latin}\p{sc=Cyrillic}\p{sc=Greek}\p{N}/*_]$/u;
const GOES_ON_BOLD = /^[\d/*]$/;

/** Takes the style back with the next letter, before that is written. */
export const typedStyles = createExtension(({ editor }) => ({
  key: "typed-styles",
  mount({ dom, signal }) {
    function goOn({ key }: KeyboardEvent) {
      const { state, commands } = editor._tiptapEditor;
      const typed = state.plugins.map((plugin) => plugin.spec.isInputRules && plugin.getState(state)?.text);
      const isBold = state.selection.$from.nodeBefore?.marks.some(({ type }) => type.name === "bold");
      if (typed.some((text) => /^[*_]$/.test(text)) && (isBold ? GOES_ON_BOLD : GOES_ON).test(key))
        commands.undoInputRule();
    }
    dom.addEventListener("keypress", goOn, { capture: true, signal });
  },
}));
