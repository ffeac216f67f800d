import { blockTypeSelectItems, FormattingToolbar, useBlockNoteEditor } from "@blocknote/react";

/** The library's own, but with headings. By itself, it offers them only where they can also be folded. */
export function LineToolbar() {
  const { dictionary } = useBlockNoteEditor();
  const kinds = blockTypeSelectItems(dictionary)
    .filter(({ props }) => !props?.isToggleable)
    .map(({ props: { isToggleable: _never, ...props } = {}, ...kind }) => ({ ...kind, props }));
  return <FormattingToolbar blockTypeSelectItems={kinds} />;
}
