import type { ContentSnapshot } from "./types";

/** Whether the user has put anything into a store. The one page that a blank store starts with doesn't count. */
export const hasOwnContent = ({ pages, items }: Pick<ContentSnapshot, "pages" | "items">): boolean =>
  items.length > 0 || pages.length > 1 || pages.some(({ revision }) => revision > 1);
