import { writtenDocument } from "@shared/markdown/written-document";
import { pastedBlocks } from "./pasted-blocks";

/** What a page would take up of a marked part, as Markdown. */
export function markedMarkdown(markup: string, text: string): string {
  const forms: Record<string, string> = { "text/html": markup, "text/plain": text };
  return writtenDocument(pastedBlocks((type) => forms[type] ?? "", false)).trim();
}
