import { WHOLE_TREE_CHANGE } from "@shared/files/types";

const DISK_SETTLE_MS = 400;

/** Calls `refresh` whenever a view of the worktree is stale; for single files only with `watchDisk`. */
export function subscribeWorktreeRefresh(refresh: () => unknown, watchDisk: boolean): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stopAgentEvents = oruDesktop.onEvent(({ type }) => {
    if (type === "agent_end") refresh();
  });
  const stopFileEvents = oruDesktop.onFileChange(({ relativePath }) => {
    if (relativePath === WHOLE_TREE_CHANGE.relativePath) refresh();
    else if (watchDisk) {
      clearTimeout(timer);
      timer = setTimeout(refresh, DISK_SETTLE_MS);
    }
  });
  return () => {
    clearTimeout(timer);
    stopAgentEvents();
    stopFileEvents();
  };
}
