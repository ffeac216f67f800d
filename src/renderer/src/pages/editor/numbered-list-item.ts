import { defaultBlockSpecs, type Extension } from "@blocknote/core";
import { MONTH } from "@shared/util/day-number";
import { withSigns } from "./typed-signs";

const { numberedListItem } = defaultBlockSpecs;

type Rule = NonNullable<Extension["inputRules"]>[number];

/** The id of the item whose number was typed, and not given by the list. */
let typedItem = "";

/**
 * A line with its number: what counts on is the item of a list. All else is text, such as a day, which would become another. Its
 * month may follow only when it is an item already.
 */
const replace: Rule["replace"] = ({ match: [words, number], editor }) => {
  if (!number && !MONTH.test(words.trim())) return undefined;
  const { block } = editor.getTextCursorPosition();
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
  const typed = Number(number);
  const isTyped = block.id === typedItem;
  if (!own && block.type !== "paragraph") return undefined;
  if (own ? typed === own && !isTyped : typed === next || (typed === 1 && !goesOn)) {
    typedItem = block.id;
    return { type: "numberedListItem", props: { start: goesOn || typed === 1 ? undefined : typed } };
  }
  // Once the space is there that is being typed now.
  if (own && (number || isTyped))
    queueMicrotask(() => {
      editor.updateBlock(block, { type: "paragraph" });
      const { tr, selection } = editor.prosemirrorState;
      if (isTyped) editor.prosemirrorView.dispatch(tr.insertText(`${own}. `, selection.$from.start()));
    });
  return undefined;
};

export const countingListItem: typeof numberedListItem = {
  ...numberedListItem,
  extensions: withSigns(numberedListItem.extensions, () => [
    { find: /^\s?(?:([1-9]\d*)\.|\p{L}+[:,]?)\s$/u, replace },
  ]),
};
