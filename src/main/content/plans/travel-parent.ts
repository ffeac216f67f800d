import { WorkspaceContentError } from "@main/content/content-error";
import { shortDigest } from "@main/util/digest";
import { buildTravelPages } from "@shared/content/travel-pages";
import { travelLabel, travelRole, travelRoot } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import type { RecordPageKind } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import { notTrashed, type PlannedParent, pageTitle, storeId } from "./page-plan";

const PARENT_ROLES = { trip: "trips", person: "people", client: "clients" } as const;

/** What the page above all travel pages is called, and its id, wherever they are set up for the workspace. */
export const newTravelRoot = ({ authorityId, workspaceId, label }: ZolModel) => ({
  id: `travel-${shortDigest(JSON.stringify([authorityId, workspaceId]))}`,
  title: pageTitle(label ?? "", travelLabel("workspace", t)),
});

/** The trips, people or clients page of the store's travel pages, which are added where there are none. */
export function travelParent(
  state: ContentSnapshot,
  model: ZolModel,
  kind: RecordPageKind,
  now: number,
): PlannedParent {
  const workspacePages = (id: string, title: string) =>
    buildTravelPages(
      { id, parentId: null, template: "workspace", title, fullTrip: false },
      storeId(state),
      now,
      t,
    );
  const root = only(state.pages.filter((page) => travelRole(page) === "workspace"));
  const { id: rootId, title } = root ?? newTravelRoot(model);
  const added: ContentPage[] = root ? [] : workspacePages(rootId, title);

  // Older travel pages came without one for people.
  const isPeople = (page: ContentPage) => page.parentId === rootId && travelRole(page) === "people";
  if (kind === "person" && ![...state.pages, ...added].some(isPeople)) {
    added.push(...workspacePages(rootId, title).filter(isPeople));
  }

  const pages = [...state.pages, ...added];
  const parent = only(
    pages.filter((page) => travelRole(page) === PARENT_ROLES[kind] && travelRoot(pages, page.id) === rootId),
  );
  if (!parent) throw new WorkspaceContentError("missing");
  return { id: parent.id, added };
}

function only(pages: ContentPage[]): ContentPage | undefined {
  if (pages.length > 1) throw new WorkspaceContentError("conflict");
  return pages[0] && notTrashed(pages[0]);
}
