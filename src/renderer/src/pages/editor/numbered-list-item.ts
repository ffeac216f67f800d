import { defaultBlockSpecs, type Extension } from "@blocknote/core";

const { numberedListItem } = defaultBlockSpecs;

type Rule = NonNullable<Extension["inputRules"]>[number];

/** A line with its number: what counts on is the item of a list. All else is text, such as a day, which would become another. */
const replace: Rule["replace"] = ({ match, editor }) => {
  const { $from } = editor.prosemirrorState.selection;
  /** Of the lines down to this one, with 0 for those that are no items. */
  const numbers: number[] = [];
  for (const { firstChild: line } of $from.node(-2).children.slice(0, $from.index(-2) + 1)) {
    const last = numbers.at(-1);
    const isItem = line?.type.name === "numberedListItem";
    numbers.push(isItem ? (last ? last + 1 : (line.attrs.start ?? 1)) : 0);
  }
  const own = numbers.pop();
  const goesOn = !!numbers.at(-1);
  const next = (numbers.findLast(Boolean) ?? 0) + 1;
  const typed = Number(match[1]);
  if ($from.parent.type.name === "heading") return undefined;
  if (own ? typed === own : typed === next || (typed === 1 && !goesOn))
    return { type: "numberedListItem", props: { start: goesOn || typed === 1 ? undefined : typed } };
  if (own) editor.updateBlock(editor.getTextCursorPosition().block, { type: "paragraph" });
  return undefined;
};

export const countingListItem: typeof numberedListItem = {
  ...numberedListItem,
  extensions: numberedListItem.extensions?.map((keys) => (context) => {
    const own = typeof keys === "function" ? keys(context) : keys;
    return { ...own, inputRules: own.inputRules?.map(({ find }) => ({ find, replace })) };
  }),
};
