import { wordsApart } from "@shared/util/token-search";

/** Whether somebody may have looked for the name by what they typed: the beginning of one of its words. */
export const isBegunName = (typed: string, name: string): boolean =>
  ` ${wordsApart(name)}`.includes(` ${wordsApart(typed)}`);
