import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { draftKey, readDraft, writeDraft } from "./drafts";
import { onNewerPage } from "./working-page";

/** Brings back what went to the trash with one page, as the given state of the store shows it. */
export async function restoreBranch(
  snapshot: ContentSnapshot,
  trashRootId: string,
): Promise<IpcResult<ContentSnapshot>> {
  const pages = snapshot.pages.filter((page) => page.trashRootId === trashRootId);
  const expectedPages = pages.map(({ id, revision }) => ({ id, revision }));
  const command = { type: "restore-page", id: trashRootId, expectedPages } as const;
  const reply = await oruDesktop.content.command(snapshot.workspaceId, command);
  if (reply.ok) for (const page of pages) rebaseDraft(snapshot, page);
  return reply;
}

/** Trash and return each raised the page's revision. They changed no text, so its draft goes on from the new one. */
function rebaseDraft(store: ContentSnapshot, page: ContentPage): void {
  const key = draftKey(store, page.id);
  const draft = readDraft(key);
  // Where the page was in view, its draft has followed it into the trash.
  if (draft && [page.revision - 1, page.revision].includes(draft.revision))
    writeDraft(key, onNewerPage(draft, { ...page, revision: page.revision + 1, trashRootId: null }));
}
