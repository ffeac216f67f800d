import { createExtension } from "@blocknote/core";

/** Within a line, the words alone are copied for other programs. The library writes them as Markdown, with an end of line. */
export const copiedWords = createExtension(({ editor }) => ({
  key: "copied-words",
  mount({ dom, signal }) {
    function keepWords({ type }: Event) {
      const { selection, doc } = editor.prosemirrorState;
      const { $from, $to, from, to } = selection;
      if (!$from.parent.inlineContent || !$from.sameParent($to)) return;
      const words = doc.textBetween(from, to, "", ({ attrs }) => attrs.label ?? "\n");
      // After the library. A cut has removed them by then.
      const write = ({ clipboardData }: ClipboardEvent) => clipboardData?.setData("text/plain", words);
      window.addEventListener(type as "copy" | "cut", write, { once: true, signal });
    }
    for (const type of ["copy", "cut"]) dom.addEventListener(type, keepWords, { capture: true, signal });
  },
}));
