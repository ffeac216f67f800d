import { cleanHTMLToMarkdown, createExtension } from "@blocknote/core";
import { copiedName } from "./reference-spec";

/** Stands in an empty line there, which other programs would show as a box. */
const EMPTY_LINE = "\u{fffc}";

/** In a mail, a paragraph within an item would stand a line below its bullet, one in a cell amid blanks, and tables had no lines. */
function markupForOthers(html: string): string {
  const { body } = new DOMParser().parseFromString(html.replaceAll(EMPTY_LINE, "<br>"), "text/html");
  for (const item of body.querySelectorAll<HTMLElement>("li:has(> input)")) item.style.listStyle = "none";
  for (const words of body.querySelectorAll("li > p:first-of-type, td > p:only-child, th > p:only-child"))
    words.replaceWith(...words.childNodes);
  for (const table of body.querySelectorAll("table")) {
    table.border = "1";
    table.cellPadding = "4";
    table.style.borderCollapse = "collapse";
  }
  return body.innerHTML;
}

/** The library ends lines with a backslash each, as only readers of Markdown know it. */
function plainText(html: string): string {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const end of body.querySelectorAll("br")) end.replaceWith(end.closest("td, th") ? " " : "\n");
  return cleanHTMLToMarkdown(body.innerHTML);
}

/** What the library leaves undone when it copies, cuts and drags. */
export const copyAndCut = createExtension(({ editor }) => ({
  key: "copy-and-cut",
  mount({ dom, signal }) {
    /** Three clicks take a cell. Its table would come with it, and take the place of what another cell holds. */
    function selectCellWords() {
      const { selection } = editor.prosemirrorState;
      const [cell, ...others] = selection.ranges;
      if (!("$headCell" in selection) || !cell || others.length > 0) return;
      const words = { from: cell.$from.pos + 1, to: cell.$to.pos - 1 };
      editor._tiptapEditor.commands.setTextSelection(words);
    }
    function complete({ type }: Event) {
      selectCellWords();
      const { selection, doc } = editor.prosemirrorState;
      const { $from, $to, from, to, ranges } = selection;
      // A cut removes them before the library is done.
      const isLine = $from.parent.inlineContent && $from.sameParent($to);
      const words = doc.textBetween(from, to, "", ({ type: { name }, attrs }) =>
        name === "reference" ? copiedName(attrs, dom) : "\n",
      );
      const firstCell = "$headCell" in selection && Math.min(...ranges.map((range) => range.$from.pos));
      const finish = ({ clipboardData }: ClipboardEvent) => {
        const html = clipboardData?.getData("text/html") ?? "";
        clipboardData?.setData("text/html", markupForOthers(html));
        // Other programs would get a line's words as Markdown, with an end of line.
        clipboardData?.setData("text/plain", isLine ? words : plainText(html));
        // From the last cell on, those that are pasted back would take the place of others.
        if (firstCell && type === "cut") editor._tiptapEditor.commands.setTextSelection(firstCell + 1);
      };
      window.addEventListener(type as "copy" | "cut", finish, { once: true, signal });
    }
    for (const type of ["copy", "cut"]) dom.addEventListener(type, complete, { capture: true, signal });
    dom.addEventListener("dragstart", selectCellWords, { capture: true, signal });
  },
}));
