import { createExtension } from "@blocknote/core";

const LINE = /^(paragraph|heading|quote)$|ListItem$/;

/** A further item of the same list, which nobody has done yet, or else a plain line. */
const emptyLine = ({ type, props }: { type: string; props: object }) =>
  /^paragraph$|ListItem$/.test(type) ? { type, props: { ...props, checked: false } } : { type: "paragraph" };

/**
 * Empty lines come and go by themselves. The library divides and joins the blocks beside them, and what was written there would
 * lose its kind, its tick, or the id that links lead to.
 */
export const emptyLines = createExtension({
  key: "empty-lines",
  runsBefore: ["bullet", "numbered", "check"].map((list) => `${list}-list-item-shortcuts`),
  keyboardShortcuts: {
    /** At the start of a line, the key puts an empty one above. */
    Enter({ editor }) {
      const { $from, $to } = editor.prosemirrorState.selection;
      const isInLines = [$from, $to].every(({ parent: { type } }) => LINE.test(type.name));
      // Also in place of words before others.
      if (!isInLines || $from.parentOffset > 0 || $to.parentOffset === $to.parent.content.size) return false;
      editor.transact((transaction) => {
        transaction.deleteSelection();
        const { block } = editor.getTextCursorPosition();
        editor.insertBlocks([emptyLine(block)], block, "before");
        // The list goes on counting from its first item.
        if (block.type === "numberedListItem") editor.updateBlock(block, { props: { start: undefined } });
        transaction.scrollIntoView();
      });
      return true;
    },
    /**
     * At the end of an empty line, the key takes that line. At the end of others, it would delete a whole table or code below,
     * and at the end of code the whole next line.
     */
    Delete({ editor }) {
      const { $head, empty } = editor.prosemirrorState.selection;
      const { block } = editor.getTextCursorPosition();
      let below = block.children[0];
      // The last line of a list stands above what comes after the list.
      for (let above: typeof below = block; above && !below; above = editor.getParentBlock(above)) {
        below = editor.getNextBlock(above);
      }
      if (!empty || $head.parentOffset < $head.parent.content.size || block.type === "table" || !below)
        return false;
      const isEmpty = Array.isArray(below.content) && below.content.length === 0;
      if ($head.parentOffset > 0)
        return !isEmpty && [block, below].some(({ type }) => type === "table" || type === "codeBlock");
      const [first, ...others] = block.children;
      // The first of the lines below it takes its place.
      const left = first && { ...first, children: [...first.children, ...others] };
      editor.transact(() => {
        editor.replaceBlocks([block], left ? [left] : []);
        editor.setTextCursorPosition(below, "start");
      });
      return true;
    },
  },
});
