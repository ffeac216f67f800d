/*
 * Works out the place that goes along with a prompt, from the navigation state read at the moment
 * of the call. A record in the target is cut down to its identity and then matched against the
 * record in the workspace context, which alone knows the version being viewed.
 */
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import type { ZolReference } from "@shared/content/workspace-references";
import { shownPageId, useContentNavigation } from "./content-navigation";
import { useWorkspaceContext } from "./workspace-context";

/** What the user is looking at, for a prompt that goes to the given workspace; never a place in another one. */
export function conversationSurface(
  workspaceId: string | undefined,
  view: string,
): ConversationSurface | undefined {
  if (!workspaceId) return undefined;
  const place = useContentNavigation.getState();
  const { target } = place;
  // With no target this branch is taken too, as undefined never equals the given id. The place
  // then comes from the view's name alone.
  if (target?.workspaceId !== workspaceId) return { workspaceId, location: "visible", section: view };
  const pageId = shownPageId(place);
  return {
    workspaceId,
    location: view === "project" ? "visible" : "last-visited",
    section: target.section,
    ...(pageId && { pageId }),
    ...(target.record && { reference: identityOf(target.record), tab: target.recordTab }),
    ...(target.record && viewedVersionOf(target.record, workspaceId)),
  };
}

/** The host refuses a reference with any other key. */
function identityOf({ authority, authorityId, workspaceId, entity, recordId }: ZolReference): ZolReference {
  return { authority, authorityId, workspaceId, entity, recordId };
}

function viewedVersionOf({ recordId, entity }: ZolReference, workspaceId: string) {
  const { record: shown } = useWorkspaceContext.getState();
  const isSame =
    shown?.workspaceId === workspaceId &&
    shown.reference.recordId === recordId &&
    shown.reference.entity === entity;
  // Tested against undefined, so version 0 still counts. When undefined is returned, the caller's
  // spread adds no key.
  return isSame && shown.viewedVersion !== undefined ? { viewedVersion: shown.viewedVersion } : undefined;
}
