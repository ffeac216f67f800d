import type { WorkspaceContentStore } from "./content-store";
import { lookAt } from "./look-at";

/** The id under which references and grants know a store's content; read at once, so that a grant is tied to one store. */
export function contentAuthority(store: WorkspaceContentStore): string | null {
  if (store.hosted) return store.hosted.contentAuthorityId;
  const snapshot = lookAt(store);
  if (snapshot instanceof Promise) throw new Error("invalid-content-adapter");
  return snapshot.contentWorkspaceId;
}

/**
 * Tells, at every later call, whether the store still holds the content that it holds now. Pages that are only set up
 * later count as that, since there was nothing before.
 */
export function watchContent(store: WorkspaceContentStore): () => boolean {
  let authority = contentAuthority(store);
  return () => {
    const current = contentAuthority(store);
    authority ??= current;
    return current === authority;
  };
}
