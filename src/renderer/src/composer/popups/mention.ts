import { joinWorkspacePath } from "@renderer/util/workspace-path";
import type { FileSearchResult } from "@shared/files/types";

export interface Mention {
  /** Where its "@" stands. */
  start: number;
  query: string;
}

type Field = Pick<HTMLTextAreaElement, "value" | "selectionStart" | "selectionEnd">;

/** The "@" word that ends at the caret. One inside a word, as in a mail address, is none. */
export function detectMention({ value, selectionStart, selectionEnd }: Field): Mention | null {
  if (selectionStart !== selectionEnd) return null;
  const before = value.slice(0, selectionStart);
  const start = before.lastIndexOf("@");
  if (start < 0 || /\S/.test(before.charAt(start - 1))) return null;
  const query = before.slice(start + 1);
  return /\s/.test(query) ? null : { start, query };
}

/**
 * How the agent, which works in `folder`, finds a file. A linked task also offers the files of its other repositories,
 * where a relative path would lead to another file, or to none.
 */
export function mentionedPath({ path, relativePath }: FileSearchResult, folder: string): string {
  return path === joinWorkspacePath(folder, relativePath) ? relativePath : path;
}
