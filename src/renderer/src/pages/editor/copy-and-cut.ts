import { createExtension } from "@blocknote/core";

/** What the library leaves undone when it copies and cuts. */
export const copyAndCut = createExtension(({ editor }) => ({
  key: "copy-and-cut",
  mount({ dom, signal }) {
    function complete({ type }: Event) {
      const { selection, doc } = editor.prosemirrorState;
      const { $from, $to, from, to, ranges } = selection;
      // A cut removes them before the library is done.
      const isLine = $from.parent.inlineContent && $from.sameParent($to);
      const words = doc.textBetween(from, to, "", ({ attrs }) => attrs.label ?? "\n");
      const firstCell = "$headCell" in selection && Math.min(...ranges.map((range) => range.$from.pos));
      const finish = ({ clipboardData }: ClipboardEvent) => {
        // Other programs would get them as Markdown, with an end of line.
        if (isLine) clipboardData?.setData("text/plain", words);
        // From the last cell on, those that are pasted back would take the place of others.
        if (firstCell && type === "cut") editor._tiptapEditor.commands.setTextSelection(firstCell + 1);
      };
      window.addEventListener(type as "copy" | "cut", finish, { once: true, signal });
    }
    for (const type of ["copy", "cut"]) dom.addEventListener(type, complete, { capture: true, signal });
  },
}));
