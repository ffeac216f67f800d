import type { Tree } from "@lezer/common";
import { highlightCode } from "@lezer/highlight";
import { themedHighlightStyle } from "@renderer/themes/highlight-style";

/** Enough for text between tags; quotes stay. */
function escapeHtml(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

/** Line breaks stand outside every span, so the result splits into lines that stand alone. */
export function toHtml(code: string, tree: Tree, from = 0, to = code.length): string {
  const parts: string[] = [];
  const putText = (text: string, classes: string) =>
    parts.push(classes ? `<span class="${classes}">${escapeHtml(text)}</span>` : escapeHtml(text));
  highlightCode(code, tree, themedHighlightStyle, putText, () => parts.push("\n"), from, to);
  return parts.join("");
}
