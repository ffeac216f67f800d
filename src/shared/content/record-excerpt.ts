import type { Translate } from "@shared/i18n/translate";
import type { InlineItem, PageBlock, PageDocument } from "./page-document";
import { travelRole, travelTemplatePrompts } from "./travel-templates";
import type { ContentPage } from "./types";

const MAX_LENGTH = 240;

type ExcerptPage = Pick<ContentPage, "trashRootId" | "fileState" | "source" | "document" | "body">;

function inlineText(item: InlineItem): string {
  if (item.type === "text") return item.text;
  return item.type === "link" ? item.content.map(({ text }) => text).join("") : "";
}

/** What the author of a page wrote, as the beginning of one plain line. Empty while nothing but its template is there. */
export function recordPageExcerpt(page: ExcerptPage, t: Translate): string {
  if (page.trashRootId || page.fileState !== "ready") return "";
  const role = travelRole(page);
  const prompts = new Set(role ? travelTemplatePrompts(role, t) : []);
  // The templates of a blueprint write their prompts as quotes.
  const skipsQuotes = page.source?.id.startsWith("blueprint/") ?? false;
  const texts = page.document
    ? documentTexts(page.document, prompts, skipsQuotes)
    : bodyTexts(page.body, prompts);

  const text = texts.join(" ").replace(/\s+/g, " ").trim();
  if (text.length <= MAX_LENGTH) return text;
  // Half of a character made of two would show as a stray sign.
  const start = text.slice(0, MAX_LENGTH - 3).replace(/[\uD800-\uDBFF]$/, "");
  return `${start.trimEnd()}…`;
}

function documentTexts(document: PageDocument, prompts: Set<string>, skipsQuotes: boolean): string[] {
  const texts: string[] = [];
  let length = -1;
  function visit({ type, content, children }: PageBlock): void {
    if (type === "codeBlock" || type === "table" || (type === "quote" && skipsQuotes)) return;
    const text = type === "heading" ? "" : content.map(inlineText).join("").trim();
    if (text && !prompts.has(text)) {
      texts.push(text);
      length += text.length + 1;
    }
    visitAll(children);
  }
  function visitAll(blocks: PageBlock[]): void {
    for (const block of blocks) {
      if (length >= MAX_LENGTH) return;
      visit(block);
    }
  }
  visitAll(document);
  return texts;
}

const bodyTexts = (body: string, prompts: Set<string>) =>
  body
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line && !/^(#|>|```)/.test(line) && !prompts.has(line));
