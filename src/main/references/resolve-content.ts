import { contentErrorCode, refuseUnless, WorkspaceContentError } from "@main/content/content-error";
import { type PageDocument, validPageDocument } from "@shared/content/page-document";
import { blockText, boundedReferenceDocument, referenceBlocks } from "@shared/content/reference-blocks";
import type { ContentPage, ReferenceResolution } from "@shared/content/types";
import {
  type ContentReference,
  type LocalReference,
  validReference,
} from "@shared/content/workspace-references";
import { accepts, boundedText } from "@shared/util/shapes";
import * as z from "zod/mini";
import { authorities, type ContentOwner, ownersOf, type Stores } from "./content-owners";

const MAX_TITLE_LENGTH = 240;
export const MAX_BODY_LENGTH = 20_000;

/** What one revision of a page shows. */
const validPageText = accepts(
  z.object({
    title: boundedText(180),
    body: boundedText(100_000),
    document: z.nullish(z.custom<PageDocument>(validPageDocument)),
  }),
);

/**
 * What a reference to a page, a file or a part of a page points at now, or why that can't be shown. Fails with "offline"
 * while its store may be the one at a service that is away.
 */
export async function resolveContentReference(
  registry: Stores,
  reference: unknown,
  viewer?: string,
): Promise<ReferenceResolution> {
  if (!validReference(reference)) throw new WorkspaceContentError("invalid");
  if (reference.authority !== "workspace-content") return { state: "unavailable" };
  const { owners, isAway } = await authorities(registry, { viewer });
  const [owner, twin] = ownersOf(reference.workspaceId, owners);
  refuseUnless(owner || !isAway, "offline");
  if (!owner) return { state: "unavailable" };
  if (twin) return { state: "ambiguous" };
  return reference.targetKind === "file" ? resolveFile(owner, reference) : resolvePage(owner, reference);
}

async function resolveFile(
  { id, name, service, snapshot }: ContentOwner,
  { itemId, revision }: LocalReference,
): Promise<ReferenceResolution> {
  const file = snapshot.items.find((item) => item.id === itemId);
  if (!file) return { state: "missing" };
  if (file.trashed) return { state: "trashed" };
  // The list ends with the newest revisions; older ones may be there all the same.
  const isListed =
    revision === 0 || (await service.history(itemId)).some((entry) => entry.revision === revision);
  if (!isListed && !(await readRevision(service, itemId, revision))) return { state: "missing-revision" };
  return {
    state: "ready",
    workspaceId: id,
    workspaceName: name,
    title: file.name,
    revision: revision || file.revision,
  };
}

async function resolvePage(owner: ContentOwner, reference: LocalReference): Promise<ReferenceResolution> {
  const { id, name, service, snapshot } = owner;
  const page = snapshot.pages.find((each) => each.id === reference.itemId);
  if (!page) return { state: "missing" };
  if (page.trashRootId) return { state: "trashed" };
  const revision = reference.revision || page.revision;
  const text = revision === page.revision ? page : await pageTextAt(service, page, revision);
  if (text === null) return { state: "missing-revision" };
  const part = partOf(text, reference);
  return typeof part === "string"
    ? { state: part }
    : { state: "ready", workspaceId: id, workspaceName: name, revision, ...part };
}

const readRevision = async (service: ContentOwner["service"], id: string, revision: number) => {
  try {
    return await service.read(id, revision);
  } catch (error) {
    refuseUnless(contentErrorCode(error) !== "offline", "offline");
    return null;
  }
};

/** Null when the store can't give the revision. Whether it is sound is seen when it is shown. */
async function pageTextAt(
  service: ContentOwner["service"],
  { id, title }: ContentPage,
  revision: number,
): Promise<unknown> {
  const saved = await readRevision(service, id, revision);
  if (!saved) return null;
  if (saved.format === "markdown") return { title, body: saved.body ?? "" };
  try {
    return JSON.parse(saved.body ?? "");
  } catch {
    return null;
  }
}

function partOf(text: unknown, reference: ContentReference) {
  if (!validPageText(text)) return "unavailable";
  const { title, body, document } = text;
  if (!document) {
    if (reference.blockId) return "missing-block";
    const truncated = body.length > MAX_BODY_LENGTH;
    return { title, body: body.slice(0, MAX_BODY_LENGTH), document: [], truncated };
  }
  const blocks = referenceBlocks(document, reference);
  if (!blocks) return "missing-block";
  const [first] = blocks;
  const isPart = reference.targetKind !== "page" && first;
  return {
    title: isPart ? blockText(first).slice(0, MAX_TITLE_LENGTH) : title,
    body: "",
    ...boundedReferenceDocument(blocks),
  };
}
