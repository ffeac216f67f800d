/*
 * Appends saved views to the state, one at a time by command or several together with new pages,
 * within a shared limit.
 */
import { refuseUnless } from "@main/content/content-error";
import { MAX_SAVED_VIEWS } from "@main/content/store/limits";
import type { CommandOf } from "@shared/content/content-command";
import type { SavedZolView } from "@shared/content/saved-views";
import type { ContentSnapshot } from "@shared/content/types";
import type { Edit } from "./edit";

export function saveView({ state }: Edit, { view, expectedRevision }: CommandOf<"save-view">): void {
  // The last entry with the id is the current one, because saving appends and leaves older entries
  // in place. A new view must expect revision 0.
  const current = state.savedViews.findLast(({ id }) => id === view.id);
  refuseUnless((current?.revision ?? 0) === expectedRevision, "conflict");
  // Another revision of a known view takes up a place too.
  refuseUnless(hasRoom(state, 1), "limit");
  state.savedViews.push(view);
}

/** Adds views that come with new pages. */
export function addViews(state: ContentSnapshot, views: SavedZolView[]): void {
  const isUsed = ({ id }: SavedZolView) => state.savedViews.some((view) => view.id === id);
  // All are added or none.
  refuseUnless(!views.some(isUsed) && hasRoom(state, views.length), "conflict");
  state.savedViews.push(...views);
}

const hasRoom = ({ savedViews }: ContentSnapshot, added: number): boolean =>
  savedViews.length + added <= MAX_SAVED_VIEWS;
