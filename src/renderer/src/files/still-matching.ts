import { finderOf } from "@shared/files/search-text";
import type { FileSearchResult } from "@shared/files/types";

export interface SearchAnswer {
  query: string;
  found: FileSearchResult[];
}

/** What further typing leaves of an answer: Enter may come before the next one. */
export function stillMatching({ query, found }: SearchAnswer, typed: string): FileSearchResult[] {
  if (typed === query) return found;
  const isWanted = finderOf(typed.trim());
  return found.filter(({ name, snippet }) => isWanted(snippet ?? name));
}
