import { WHOLE_TREE_CHANGE } from "@shared/files/types";

const DISK_SETTLE_MS = 400;
const STATUS_POLL_MS = 5000;

/** Calls `refresh` now and from time to time, for the changes that nothing reports. */
export function pollGitStatus(refresh: () => Promise<void>): () => void {
  // Where a read takes longer than the interval, each tick would drop the reply to the one before.
  let reading = false;
  async function poll() {
    reading = true;
    await refresh();
    reading = false;
  }
  void poll();
  const timer = setInterval(() => reading || document.hidden || poll(), STATUS_POLL_MS);
  return () => clearInterval(timer);
}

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
