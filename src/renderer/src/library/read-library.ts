import type { LibraryQuery } from "@shared/records/travel-library";

const refreshes = new WeakMap<LibraryQuery, Promise<unknown>>();

/** Every refresh counts towards the source's daily limit, so only the first read of a visit asks for it. */
export async function readLibrary(workspaceId: string, library: LibraryQuery) {
  const { refresh, ...saved } = library;
  const refreshing = refreshes.get(library);
  if (refresh && !refreshing) {
    const reply = oruDesktop.zol.library(workspaceId, library);
    refreshes.set(library, reply);
    return reply;
  }
  // What a refresh still brings is what this read has to show.
  await refreshing?.catch(() => {});
  return oruDesktop.zol.library(workspaceId, saved);
}
