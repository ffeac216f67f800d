import { type BlockSpec, createExtension, type Extension } from "@blocknote/core";

type Rules = NonNullable<Extension["inputRules"]>;

/** The extensions of a kind of block, with other signs that make one of a line. */
export const withSigns = (
  extensions: BlockSpec["extensions"],
  change: (rules: Rules) => Rules,
): BlockSpec["extensions"] =>
  extensions?.map((keys) => (context) => {
    const own = typeof keys === "function" ? keys(context) : keys;
    return { ...own, inputRules: own.inputRules && change(own.inputRules) };
  });

/**
 * Signs count where nothing is typed over. There, the library looks at what stands before the old words alone, and "1. Mai" would
 * become a list with the first letter of another month.
 */
export const typedSigns = createExtension(({ editor }) => ({
  key: "typed-signs",
  mount() {
    for (const { spec, props } of editor.prosemirrorState.plugins) {
      const { handleTextInput } = props;
      if (!spec.isInputRules || !handleTextInput) continue;
      props.handleTextInput = function (view, from, to, ...typed) {
        return from === to && handleTextInput.call(this, view, from, to, ...typed);
      };
    }
  },
}));
