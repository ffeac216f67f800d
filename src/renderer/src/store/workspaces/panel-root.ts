// A linked task has two roots: engines start in its main repository, while the file, diff and git
// channels work on the repository that has the focus.
import type { LinkedRepoStatus } from "@shared/workspaces/linked-task";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { useEffect } from "react";
import { create } from "zustand";
import { useAppStore } from "../app-store";

/** The repositories of each linked task, as last read, by workspace id. */
export const useLinkedRepos = create<Record<string, LinkedRepoStatus[]>>(() => ({}));

const latestReads = new Map<string, Promise<LinkedRepoStatus[]>>();

export async function refreshLinkedRepos(workspaceId: string): Promise<void> {
  const read = oruDesktop.linkedTask.status(workspaceId);
  latestReads.set(workspaceId, read);
  try {
    const repos = await read;
    if (latestReads.get(workspaceId) === read) useLinkedRepos.setState({ [workspaceId]: repos });
  } finally {
    if (latestReads.get(workspaceId) === read) latestReads.delete(workspaceId);
  }
}

/** The panels follow at once; the rest of each row comes with the next read, which may have to ask GitHub. */
export async function focusLinkedRepo(workspaceId: string, name: string): Promise<void> {
  await oruDesktop.linkedTask.focusRepo(workspaceId, name);
  latestReads.delete(workspaceId);
  useLinkedRepos.setState((linked) => ({
    [workspaceId]: (linked[workspaceId] ?? []).map((repo) => ({ ...repo, focused: repo.name === name })),
  }));
}

function rootOf(workspace: WorkspaceRecord | null, linked: Record<string, LinkedRepoStatus[]>) {
  if (workspace?.kind !== "repoSet") return workspace?.path ?? null;
  return linked[workspace.id]?.find(({ focused }) => focused)?.workPath ?? null;
}

/** The folder that the panels show. Null without a workspace, and until a linked task's focus is known. */
export function panelRoot(): string | null {
  return rootOf(useAppStore.getState().activeWorkspace, useLinkedRepos.getState());
}

export function usePanelRoot(): string | null {
  const workspace = useAppStore((state) => state.activeWorkspace);
  const root = useLinkedRepos((linked) => rootOf(workspace, linked));
  const unreadTaskId = root === null ? workspace?.id : undefined;
  useEffect(() => {
    // The repository bar reads again, and says why when it fails.
    if (unreadTaskId && !latestReads.has(unreadTaskId)) refreshLinkedRepos(unreadTaskId).catch(() => {});
  }, [unreadTaskId]);
  return root;
}
