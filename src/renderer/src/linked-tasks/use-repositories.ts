/*
 * Gives a component the repositories of a linked task together with the actions on them and one
 * failure to show. The list comes from the store, and `refresh` has it read again on a poll, on
 * window focus and on worktree changes.
 */
import { pollGitStatus, subscribeWorktreeRefresh } from "@renderer/git/worktree-refresh";
import { useAppStore } from "@renderer/store/app-store";
import { isChatVisible } from "@renderer/store/interface/visibility";
import { bringRepoForward } from "@renderer/store/workspaces/git-operation";
import { refreshLinkedRepos, useLinkedRepos } from "@renderer/store/workspaces/panel-root";
import { formatIpcError } from "@renderer/util/ipc-error";
import { useAction } from "@renderer/util/use-action";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { useCallback, useEffect, useState } from "react";

/** The repositories of a linked task, kept in step with the agent and with what happens outside. */
export function useRepositories({ id, linkedTask }: WorkspaceRecord) {
  const repos = useLinkedRepos((linked) => linked[id]);
  // Held apart from the failure of an action: the next successful read clears this one, and would
  // otherwise wipe a message the user hasn't read yet.
  const [readFailure, setReadFailure] = useState<string | null>(null);
  const { failure, setFailure, run } = useAction();

  // Handles a failed read itself, as the poll and the listeners don't. It changes only with the
  // id, so the effect below doesn't subscribe again on each render.
  const refresh = useCallback(
    () =>
      refreshLinkedRepos(id).then(
        () => setReadFailure(null),
        (error) => setReadFailure(formatIpcError(error)),
      ),
    [id],
  );

  // Also when a repository was added.
  useEffect(() => {
    const stopPolling = pollGitStatus(refresh);
    window.addEventListener("focus", refresh);
    const unsubscribe = subscribeWorktreeRefresh(refresh, true);
    return () => {
      window.removeEventListener("focus", refresh);
      stopPolling();
      unsubscribe();
    };
  }, [refresh, linkedTask?.repos.length]);

  async function focus(name: string) {
    // Nothing is read again when the repository wasn't brought forward.
    if (await bringRepoForward(id, name)) void refresh();
  }

  /** Above the diff view, the chat's line about a refused folder is out of sight. */
  const addRepository = () =>
    useAppStore.getState().addRepoToLinkedTask((error) => {
      if (!isChatVisible(useAppStore.getState())) setFailure(formatIpcError(error));
    });

  return {
    repos,
    refresh,
    failure: failure ?? readFailure,
    focus: (name: string) => run(() => focus(name)),
    addRepository: () => run(addRepository),
    dismissFailure() {
      setFailure(null);
      setReadFailure(null);
    },
  };
}
