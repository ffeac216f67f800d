import { createExtension, createStyleSpecFromTipTapMark, defaultStyleSpecs } from "@blocknote/core";
import { mayEndStyle } from "@shared/markdown/written-signs";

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
            /^\s|[\s([{]$/.test(match.at(-1) ?? "") ||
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

/** Takes a style back before the next letter is written, if its last sign was none, as in "_id to user_id". */
export const typedStyles = createExtension(({ editor }) => ({
  key: "typed-styles",
  mount({ dom, signal }) {
    function goOn({ key }: KeyboardEvent) {
      const { state, commands } = editor._tiptapEditor;
      const typed = state.plugins.map((plugin) => plugin.spec.isInputRules && plugin.getState(state)?.text);
      const { text = "", marks = [] } = state.selection.$from.nodeBefore ?? {};
      const isSingle = marks.every(({ type }) => type.name !== "bold");
      const isEnd = !/[*_]/.test(key) && mayEndStyle(text.slice(-1) + key, isSingle);
      if (!isEnd && typed.some((sign) => /^[*_]$/.test(sign))) commands.undoInputRule();
    }
    dom.addEventListener("keypress", goOn, { capture: true, signal });
  },
}));
