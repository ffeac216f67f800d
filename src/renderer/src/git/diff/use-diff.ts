/*
 * Loads the diff text, the git prefix and the file statuses together and keeps them as one state,
 * so that they change in the same render. A load key tells a wanted reload from a quiet refresh,
 * and a stale guard lets only the latest request write its answer.
 */
import { formatIpcError } from "@renderer/util/ipc-error";
import type { GitFileStatusMap } from "@shared/files/types";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useCallback, useEffect, useEffectEvent, useReducer, useRef, useState } from "react";
import { subscribeWorktreeRefresh } from "../worktree-refresh";
import { type DiffFile, parseDiff } from "./diff-model";

interface LoadedDiff {
  /** The load that this answers; while another is wanted, the diff counts as loading. */
  load: string;
  files: DiffFile[];
  gitPrefix: string;
  gitFiles: GitFileStatusMap;
  loadError: string | null;
}

const NOTHING: LoadedDiff = { load: "", files: [], gitPrefix: "", gitFiles: {}, loadError: null };

/** The active checkout's diff. It follows the worktree quietly, as `refreshDiff` does; `reloadDiff` shows that it is loading. */
export function useDiff(staged: boolean, onScreen: boolean) {
  const [guard] = useState(createStaleGuard);
  const [diff, setDiff] = useState(NOTHING);
  const [reloads, reloadDiff] = useReducer((count: number) => count + 1, 0);
  // Changing either part asks for a new load: from "false 0", the staged toggle gives "true 0" and
  // a reload gives "false 1".
  const load = `${staged} ${reloads}`;

  const refreshDiff = useCallback(async () => {
    const isLatest = guard.begin();
    const { getDiff, getStagedDiff, getGitPrefix, getGitStatus } = oruDesktop.files;
    try {
      const [text, gitPrefix, gitFiles] = await Promise.all([
        staged ? getStagedDiff() : getDiff(),
        getGitPrefix(),
        getGitStatus(),
      ]);
      // The updater form supplies the files now held, so parseDiff can reuse the objects of
      // unchanged patches.
      if (isLatest())
        setDiff(({ files }) => ({
          load,
          files: parseDiff(text, files),
          gitPrefix,
          gitFiles,
          loadError: null,
        }));
    } catch (error) {
      // A failure drops the former files, but still records the load, or loading would never end.
      if (isLatest()) setDiff({ ...NOTHING, load, loadError: formatIpcError(error) });
    }
  }, [guard, staged, load]);

  useEffect(() => {
    void refreshDiff();
    // Beginning an unused request makes the one in flight stale, so its answer is ignored after a
    // change of load or an unmount.
    return () => void guard.begin();
  }, [guard, refreshDiff]);

  // Calls the newest refreshDiff without making the subscription below depend on the load.
  const refresh = useEffectEvent(refreshDiff);
  const wasOnScreen = useRef(onScreen);
  useEffect(() => {
    // The ref starts at the first value of onScreen, so mounting doesn't load twice; only a return
    // to the screen refreshes here.
    if (onScreen && !wasOnScreen.current) void refresh();
    wasOnScreen.current = onScreen;
    return subscribeWorktreeRefresh(() => refresh(), onScreen);
  }, [onScreen]);

  const loading = diff.load !== load;
  return { ...diff, loading, loadError: loading ? null : diff.loadError, reloadDiff, refreshDiff };
}
