import type { ContentSnapshot } from "./types";

/**
 * The pages and files that somebody has changed or put in Trash. Who asks again after a lost answer, and has meanwhile
 * found what came of it and gone on with that, wants another one.
 */
export const takenUp = ({ pages, items }: ContentSnapshot): string[] =>
  [
    ...pages.filter(({ revision, trashRootId }) => revision > 1 || trashRootId),
    ...items.filter(({ revision, trashed }) => revision > 1 || trashed),
  ]
    .map(({ id }) => id)
    .sort();
