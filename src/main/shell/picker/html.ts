/*
 * Builds markup from templates: strings are escaped, Html goes in as it is, arrays are joined, and
 * false leaves nothing.
 */
import { escapeMarkup } from "../desktop/markup";

export class Html {
  constructor(readonly text: string) {}
}

type Content = Html | Html[] | string | false;

function render(content: Content): string {
  if (Array.isArray(content)) return content.map(render).join("");
  // Quotes are replaced too, so that a text can stand inside a quoted attribute.
  return content instanceof Html ? content.text : escapeMarkup(content || "").replaceAll('"', "&quot;");
}

/** A template in which every plain text is escaped. */
export function html(parts: TemplateStringsArray, ...contents: Content[]): Html {
  // There is one part more than there are contents, hence the empty default.
  return new Html(parts.map((part, index) => part + render(contents[index] ?? "")).join(""));
}
