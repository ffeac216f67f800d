import { isUntouchedClientNotesScaffold } from "@shared/content/client-scaffold";
import { filesOn } from "@shared/content/page-files";
import { notebookPages } from "@shared/content/record-owner";
import { advisorNotesForTrip } from "@shared/content/trip-notebook";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { Translate } from "@shared/i18n/translate";

/** Until something stands there, the page of a record only holds the others together. */
const notebookRootHasContent = ({ body, document }: Pick<ContentPage, "body" | "document">): boolean =>
  body.trim() !== "" || !!document?.length;

/** What the notebook of a record holds. `root` is the record's page, and `selectedId` what the user opened in it. */
export function notebookContents(
  { pages, items }: Pick<ContentSnapshot, "pages" | "items">,
  root: ContentPage,
  selectedId: string | null,
  t: Translate,
) {
  const ownPages = notebookPages(pages, root.id);
  const ownIds = new Set(ownPages.map(({ id }) => id));
  const isTrip = root.recordBinding?.entity === "trip";
  const notes = isTrip ? advisorNotesForTrip(ownPages, root) : root;
  return {
    isTrip,
    /** Where the user writes at first; none when it is in the trash. */
    notes,
    active: ownPages.find(({ id }) => id === selectedId) ?? notes,
    /** Nothing but the template stands there. */
    isUntouched: !isTrip && selectedId === null && isUntouchedClientNotesScaffold(root, t),
    documents: ownPages.filter(
      (page) => page.id !== notes?.id && (page.id !== root.id || notebookRootHasContent(root)),
    ),
    files: filesOn(items, ownIds),
    ownIds,
  };
}
