import { WorkspaceContentError } from "@main/content/content-error";
import { lookAt } from "@main/content/store/look-at";
import type { Backlink, BacklinkList } from "@shared/content/types";
import { type ContentReference, validReference } from "@shared/content/workspace-references";
import { isObject } from "@shared/util/guards";
import { authorities, type ContentOwner, hasTwin, ownersOf, type Stores } from "./content-owners";
import { type RecordReads, resolveWorkspaceReference } from "./resolve-workspace";

const MAX_BACKLINKS = 200;

/**
 * The blocks of all visible stores that point at a page, a file or a part of a page. Another account's private ones stay
 * out.
 */
export async function contentBacklinks(
  registry: Stores,
  reference: unknown,
  viewer?: string,
): Promise<BacklinkList> {
  if (!validReference(reference)) throw new WorkspaceContentError("invalid");
  const { owners, incomplete: someUnread } = await authorities(registry, { viewer });
  if (ownersOf(reference.workspaceId, owners).length !== 1) return { items: [], incomplete: true };

  const items: Backlink[] = [];
  let incomplete = someUnread;
  for (const owner of owners.filter(({ isOthers }) => !isOthers)) {
    const found = hasTwin(owner, owners) ? null : await backlinksIn(owner, reference).catch(() => null);
    incomplete ||= found === null;
    items.push(...(found ?? []));
    if (items.length > MAX_BACKLINKS) break;
  }
  return cut(items, incomplete);
}

/** As above; for a record, the blocks of the workspace's own store. */
export async function workspaceBacklinks(
  registry: Stores,
  records: RecordReads,
  workspaceId: string,
  reference: unknown,
): Promise<BacklinkList> {
  if (!isObject(reference) || reference.authority !== "zol")
    return contentBacklinks(registry, reference, workspaceId);
  const resolved = await resolveWorkspaceReference(registry, records, workspaceId, reference).catch(
    () => null,
  );
  if (resolved?.state !== "ready" || !validReference(reference)) return { items: [], incomplete: true };

  const service = await registry.store(workspaceId);
  const name = registry.workspaces().find(({ id }) => id === workspaceId)?.name ?? "";
  return cut(await backlinksIn({ name, service, snapshot: await lookAt(service) }, reference));
}

const cut = (items: Backlink[], incomplete = false): BacklinkList => ({
  items: items.slice(0, MAX_BACKLINKS),
  incomplete: incomplete || items.length > MAX_BACKLINKS,
});

async function backlinksIn(
  { name, service, snapshot }: Pick<ContentOwner, "name" | "service" | "snapshot">,
  target: ContentReference,
): Promise<Backlink[]> {
  const pages = new Map(snapshot.pages.map((page) => [page.id, page]));
  const found = await service.referencesTo(target);
  return found.flatMap(({ pageId, blockId, snippet, ordinal }) => {
    const page = pages.get(pageId);
    if (!page || page.trashRootId) return [];
    const reference: ContentReference = {
      authority: "workspace-content",
      workspaceId: snapshot.contentWorkspaceId ?? "",
      itemId: pageId,
      targetKind: "block",
      blockId,
      revision: 0,
    };
    return [{ reference, workspaceName: name, title: page.title, snippet, ordinal }];
  });
}
