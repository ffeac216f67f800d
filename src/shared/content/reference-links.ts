/*
 * Reads a reference back from its address: the host chooses how the path is understood, then the
 * result is validated and written out again for comparison.
 */
import { type ContentReference, referenceURL, validReference } from "@shared/content/workspace-references";

function recordTarget([authorityId, workspaceId, entity, itemId]: string[]) {
  const target = { targetKind: "record", blockId: "", revision: 0 };
  return { authority: "zol", authorityId, workspaceId, entity, itemId, ...target };
}

function localTarget([workspaceId, itemId]: string[], query: URLSearchParams) {
  return {
    authority: "workspace-content",
    workspaceId,
    itemId,
    targetKind: query.get("kind"),
    blockId: query.get("block"),
    revision: Number(query.get("revision")),
  };
}

/** Null unless the text is exactly what `referenceURL` writes for a reference. */
export function parseReferenceURL(text: string): ContentReference | null {
  try {
    const { host, pathname, searchParams } = new URL(text);
    // The path begins with a slash, so the first part is empty and dropped.
    const ids = pathname.split("/").slice(1).map(decodeURIComponent);
    const reference: unknown = host === "zol" ? recordTarget(ids) : localTarget(ids, searchParams);
    // The comparison refuses what the reading overlooks, such as additional path parts or query
    // keys.
    return validReference(reference) && referenceURL(reference) === text ? reference : null;
  } catch {
    // Reached for text that is no URL or has a malformed percent escape.
    return null;
  }
}
