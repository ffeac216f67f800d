import type { ContentSnapshot } from "./types";

/** A snapshot on its way to the window, which has told the marks of the pages that it holds: only the others come whole. */
export interface SentSnapshot extends Omit<ContentSnapshot, "pages"> {
  /** The mark of each page, which stands for all that it says. */
  pages: string[];
  /** The pages that the window lacks, in their order: as JSON, one on a line. */
  lacking: string;
}
