/*
 * Keeps a list of the files that git reports as changed, for as long as the component using it is
 * mounted. An effect reads the status at once and then every five seconds. It starts anew when the
 * conversation changes, and a stale guard keeps late answers from overwriting newer ones.
 */
import { useAppStore } from "@renderer/store/app-store";
import { formatIpcError } from "@renderer/util/ipc-error";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { GitFileStatus } from "@shared/files/types";
import { useEffect, useState } from "react";

const POLL_INTERVAL_MS = 5000;

interface ChangedFiles {
  /** Sorted by path. */
  files: { path: string; status: GitFileStatus }[];
  error: string | null;
}

/**
 * Turns a failure into a value, so it doesn't reject. The poll relies on that, as nothing there
 * catches an error.
 */
async function readChangedFiles(): Promise<ChangedFiles> {
  try {
    const statuses = Object.entries(await oruDesktop.files.getGitStatus());
    const files = statuses.map(([path, status]) => ({ path, status }));
    return { files: files.sort((a, b) => a.path.localeCompare(b.path)), error: null };
  } catch (error) {
    return { files: [], error: formatIpcError(error) };
  }
}

/** Polls the working tree, and looks at once whenever the conversation moves on. */
export function useChangedFiles(): ChangedFiles {
  const [changes, setChanges] = useState<ChangedFiles>({ files: [], error: null });
  const guard = useStaleGuard();
  // Joined into one string, so that the effect compares by value and runs again when the
  // workspace, the number of messages or the streaming state changes.
  const occasion = useAppStore(
    (state) => `${state.activeWorkspace?.id} ${state.messages.length} ${state.isStreaming}`,
  );

  useEffect(() => {
    // Clearing the timer doesn't stop a read under way, so its result is checked against the guard
    // before it is stored.
    const isLatest = guard.begin();
    async function poll() {
      const latest = await readChangedFiles();
      if (isLatest()) setChanges(latest);
    }
    void poll();
    const timer = setInterval(poll, POLL_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [occasion, guard]);

  return changes;
}
