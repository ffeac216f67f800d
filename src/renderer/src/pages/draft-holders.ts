import { draftKey, readDraft } from "@renderer/content/drafts";
import type { ContentSnapshot } from "@shared/content/types";

/** The pages with unsaved writing on this device, which nothing else may change. One that can't be told counts. */
export function pagesWithDrafts(snapshot: ContentSnapshot): string[] {
  const local = { ...snapshot, hosted: undefined };
  const holdsDraft = (key: string) => localStorage.getItem(key) !== null || readDraft(key) !== null;
  return snapshot.pages
    .map(({ id }) => id)
    .filter((id) => {
      try {
        return holdsDraft(draftKey(snapshot, id)) || holdsDraft(draftKey(local, id));
      } catch {
        return true;
      }
    });
}
