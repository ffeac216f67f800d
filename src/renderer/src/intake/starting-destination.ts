import { shownPageId, useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import { isSameAccount } from "@shared/hosted/personal-connection";
import type { IntakeDestination, PageDestination } from "@shared/intake/file-intake";

/** Unless it is in the trash. */
async function findPage(workspaceId: string, pageId: string) {
  const store = await oruDesktop.content.get(workspaceId);
  const page = store.ok && store.value.pages.find(({ id, trashRootId }) => id === pageId && !trashRootId);
  return page ? { page, store: store.value } : undefined;
}

export const pageDestination = (
  { id, title }: ContentPage,
  { hosted }: ContentSnapshot,
): PageDestination => ({
  kind: hosted?.visibility === "agency" ? "page" : "private",
  pageId: id,
  title,
});

/**
 * A page of the personal space can take the documents of a workspace only if that keeps its private ones there, as a
 * shared workspace does. Any other has them in its own store, whose pages may go by the same ids.
 */
async function keepsPrivatePagesOf(workspaceId: string, otherId: string): Promise<boolean> {
  if (workspaceId === otherId || otherId !== PERSONAL_CONTENT_WORKSPACE_ID) return true;
  const store = await oruDesktop.content.get(workspaceId);
  return store.ok && store.value.hosted?.visibility === "agency";
}

/** "Personal" may be another account's than the workspace, whose imports never lead there. */
export async function isOfOtherAccount(shownId: string, workspaceId: string): Promise<boolean> {
  if (shownId === workspaceId || shownId !== PERSONAL_CONTENT_WORKSPACE_ID) return false;
  const stores = await Promise.all([shownId, workspaceId].map((id) => oruDesktop.content.get(id)));
  const [shown, own] = stores.map((store) => (store.ok ? store.value.hosted : undefined));
  return shown !== undefined && own !== undefined && !isSameAccount(shown, own);
}

async function recordDestination(
  workspaceId: string,
  reference: ZolReference,
): Promise<IntakeDestination | undefined> {
  const reply = await oruDesktop.zol.record(workspaceId, reference);
  if (!reply.ok) return undefined;
  const { record } = reply.value;
  return { kind: "shared", reference: record.reference, title: record.title, revision: record.revision };
}

const bookingIn = (record: ZolReference, target: ContentNavigationTarget | undefined): ZolReference => {
  const bookingId = target?.location?.bookingId;
  return bookingId ? { ...record, entity: "trip_item", recordId: bookingId } : record;
};

/**
 * Where the user is, as a place for documents: a booking, a record or a page. `shownId` is the workspace on screen,
 * `workspaceId` the one that takes the documents.
 */
export async function startingDestination(
  shownId: string,
  workspaceId: string,
  pageId?: string,
): Promise<IntakeDestination | undefined> {
  const place = useContentNavigation.getState();
  const { target } = place;
  const here = target?.workspaceId === shownId ? target : undefined;
  const candidateId = pageId ?? (here && shownPageId(place));
  const found = candidateId ? await findPage(shownId, candidateId) : undefined;

  const record = found ? found.page.recordBinding : here?.record;
  if (record) return recordDestination(workspaceId, bookingIn(record, here));
  if (!found || !(await keepsPrivatePagesOf(workspaceId, shownId))) return undefined;
  return pageDestination(found.page, found.store);
}
