import { parseJson } from "@shared/util/json";
import { recordOf, stringOrEmpty } from "@shared/util/loose";

/**
 * What code editors have copied, as a block of code. They name its language or colour its words; the library's own way takes
 * "<String>" for markup, and the lines for one.
 */
export function copiedCode(text: string, html: string, editorData = ""): string | undefined {
  const language = stringOrEmpty(recordOf(parseJson(editorData)).mode);
  const { body } = new DOMParser().parseFromString(html, "text/html");
  const isColoured = body.childElementCount === 1 && body.querySelector(":scope > pre > span");
  if (!language && !isColoured) return undefined;
  const code = document.createElement("code");
  code.className = `language-${language}`;
  code.textContent = text.replaceAll("\r\n", "\n");
  return `<pre>${code.outerHTML}</pre>`;
}

/** Coloured code among other parts of a web page, as blocks of code, too. The text of a mail can be preformatted as well. */
export function withCodeBlocks(html: string): string {
  if (!/<pre[\s>]/i.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const block of body.querySelectorAll("pre:has(> span):not(:has(code))")) {
    const code = document.createElement("code");
    code.append(...block.childNodes);
    block.append(code);
  }
  return body.innerHTML;
}
