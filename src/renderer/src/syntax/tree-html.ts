import { Tree } from "@lezer/common";
import { highlightCode } from "@lezer/highlight";
import { themedHighlightStyle } from "@renderer/themes/highlight-style";

/** What is longer, such as minified code, stays plain: thousands of spans in one line hold the window for seconds. */
const MAX_COLOURED_CHARS = 10_000;

/** Enough for text between tags; quotes stay. */
function escapeHtml(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

/** Line breaks stand outside every span, so the result splits into lines that stand alone. */
export function toHtml(code: string, tree: Tree, from = 0, to = code.length): string {
  const parts: string[] = [];
  const putText = (text: string, classes: string) =>
    parts.push(classes ? `<span class="${classes}">${escapeHtml(text)}</span>` : escapeHtml(text));
  const coloured = to - from > MAX_COLOURED_CHARS ? Tree.empty : tree;
  highlightCode(code, coloured, themedHighlightStyle, putText, () => parts.push("\n"), from, to);
  return parts.join("");
}
