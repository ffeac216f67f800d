import type { ContentPage, ContentSnapshot } from "./types";

/** Whether the user has put anything into a store. The one page that a blank store starts with doesn't count. */
export const hasOwnContent = ({ pages, items }: Pick<ContentSnapshot, "pages" | "items">): boolean =>
  items.length > 0 || pages.length > 1 || pages.some(({ revision }) => revision > 1);

/** The page that a store starts with, as it was then. */
export const isUntouchedHome = ({ id, revision }: Pick<ContentPage, "id" | "revision">): boolean =>
  id === "home" && revision === 1;
