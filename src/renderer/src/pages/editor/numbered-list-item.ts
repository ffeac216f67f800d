import { defaultBlockSpecs, type Extension } from "@blocknote/core";

const { numberedListItem } = defaultBlockSpecs;

type Rule = NonNullable<Extension["inputRules"]>[number];
type State = Parameters<Rule["replace"]>[0]["editor"]["prosemirrorState"];

/** What the last list above the line has come to, and whether the line would go on with it. */
function listAbove({ selection: { $from } }: State) {
  let last = 0;
  let isOpen = false;
  for (const { firstChild: line } of $from.node(-2).children.slice(0, $from.index(-2))) {
    const isItem = line?.type.name === "numberedListItem";
    if (isItem) last = isOpen ? last + 1 : (line.attrs.start ?? 1);
    isOpen = isItem;
  }
  return { last, isOpen };
}

/** A line with its number: what counts on is the item of a list. All else is text, such as a day, which would become another. */
const replace: Rule["replace"] = ({ match, editor }) => {
  const { parent } = editor.prosemirrorState.selection.$from;
  const number = Number(match[1]);
  const { last, isOpen } = listAbove(editor.prosemirrorState);
  const own = isOpen ? last + 1 : (parent.attrs.start ?? 1);
  const isItem = parent.type.name === "numberedListItem";
  const counts = isItem ? number === own : number === last + 1 || (number === 1 && !isOpen);
  if (counts && parent.type.name !== "heading")
    return { type: "numberedListItem", props: { start: isOpen || number === 1 ? undefined : number } };
  if (isItem) editor.updateBlock(editor.getTextCursorPosition().block, { type: "paragraph" });
  return undefined;
};

export const countingListItem: typeof numberedListItem = {
  ...numberedListItem,
  extensions: numberedListItem.extensions?.map((keys) => (context) => {
    const own = typeof keys === "function" ? keys(context) : keys;
    return { ...own, inputRules: own.inputRules?.map(({ find }) => ({ find, replace })) };
  }),
};
