import type { Translate } from "@shared/i18n/translate";
import { travelRole } from "./travel-templates";
import type { ContentPage } from "./types";

const ADVISOR_NOTES_SOURCE = "trip-notebook/1/advisor-notes";

/** The form of the pages that a blueprint of any key and version made. */
const BLUEPRINT_NOTES = /^blueprint\/[^/]+\/[^/]+\/trip\/children\/advisor-notes$/;

export function isAdvisorNotesPage({ source }: Pick<ContentPage, "source">): boolean {
  return (
    source?.kind === "template" && (source.id === ADVISOR_NOTES_SOURCE || BLUEPRINT_NOTES.test(source.id))
  );
}

/** An empty page for the advisor's notes on the trip whose page is the root. */
export function advisorNotesPage(
  root: Pick<ContentPage, "id">,
  id: string,
  now: number,
  t: Translate,
): ContentPage {
  return {
    id,
    parentId: root.id,
    title: t("recordNotebook.advisorNotes"),
    body: "",
    document: null,
    format: "page-json",
    layout: "document",
    source: { kind: "template", id: ADVISOR_NOTES_SOURCE },
    tags: [],
    isPrompt: false,
    isTemplate: false,
    trashRootId: null,
    fileState: "ready",
    createdAt: now,
    updatedAt: now,
    revision: 1,
    blocks: ["brief", "page-files"],
  };
}

/** The page that a trip's notes go to. In older trips that is the one for decisions. */
export function advisorNotesForTrip(
  pages: readonly ContentPage[],
  root: Pick<ContentPage, "id">,
): ContentPage | undefined {
  const own = pages.filter(
    ({ parentId, trashRootId, recordBinding }) => parentId === root.id && !trashRootId && !recordBinding,
  );
  return own.find(isAdvisorNotesPage) ?? own.find((page) => travelRole(page) === "decisions");
}
