import { baseTextOf, draftKey, readDraft } from "@renderer/content/drafts";
import { joinedDraft } from "@renderer/content/working-page";
import { bodyText } from "@shared/content/body-text";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { ContentLibrary, PageSummary } from "@shared/content/types";
import { foundIn } from "@shared/util/token-search";

export interface PromptEntry extends PageSummary {
  workspaceId: string;
  workspaceName: string;
}

function isSavedPrompt({ isPrompt, trashRootId }: PageSummary): boolean {
  return isPrompt && !trashRootId;
}

/** Those of the personal store and of the given workspace, newest first. */
export function availablePrompts({ workspaces }: ContentLibrary, workspaceId?: string): PromptEntry[] {
  return workspaces
    .filter(({ id }) => id === PERSONAL_CONTENT_WORKSPACE_ID || id === workspaceId)
    .flatMap(({ id, name, pages }) =>
      pages.filter(isSavedPrompt).map((page) => ({ ...page, workspaceId: id, workspaceName: name })),
    )
    .sort((a, b) => b.updatedAt - a.updatedAt);
}

export function matchingPrompts(entries: PromptEntry[], query: string): PromptEntry[] {
  return foundIn(entries, query, ({ title, tags }) => [title, ...tags]);
}

/** As the user last edited it, saved or not. Null when the page can't be read, or is no longer what was listed. */
export async function readPromptText({ id, workspaceId, revision }: PromptEntry): Promise<string | null> {
  const reply = await oruDesktop.content.get(workspaceId).catch(() => null);
  const page = reply?.ok ? reply.value.pages.find((other) => other.id === id) : undefined;
  if (!reply?.ok || !page || !isSavedPrompt(page) || page.revision !== revision) return null;
  const draft = readDraft(draftKey(reply.value, id));
  const saved = { ...page, baseText: baseTextOf(reply.value, page) };
  return bodyText((draft ? joinedDraft(draft, saved).joined : page).body);
}
