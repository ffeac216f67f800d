import { defaultBlockSpecs } from "@blocknote/core";

const { checkListItem } = defaultBlockSpecs;
const { implementation } = checkListItem;

/** The library's own, but with a box that is named by the words beside it. */
export const namedCheckListItem: typeof checkListItem = {
  ...checkListItem,
  implementation: {
    ...implementation,
    render(block, editor) {
      const view = implementation.render.call(this, block, editor);
      const words = view.contentDOM;
      if (words) {
        words.id = `words-${block.id}`;
        view.dom.querySelector("input")?.setAttribute("aria-labelledby", words.id);
      }
      return view;
    },
  },
};
