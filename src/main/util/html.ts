/*
 * Builds markup from templates. Finished `Html` goes in unchanged, so nested templates aren't
 * escaped twice.
 */
import { escapeMarkup } from "./markup";

export class Html {
  constructor(readonly text: string) {}
}

type Content = Html | Html[] | string | false;

function render(content: Content): string {
  if (Array.isArray(content)) return content.map(render).join("");
  if (content instanceof Html) return content.text;
  // `false` and the empty string render as nothing, so a condition can stand before `&&`. Quotes
  // are escaped too, for text inside attribute values.
  return escapeMarkup(content || "")
    .replaceAll('"', "&quot;")
    .replaceAll("'", "&#39;");
}

/** A template in which every plain text is escaped. */
export function html(parts: TemplateStringsArray, ...contents: Content[]): Html {
  // A template has one part more than it has contents, so the last part is followed by an empty
  // string.
  return new Html(parts.map((part, index) => part + render(contents[index] ?? "")).join(""));
}
