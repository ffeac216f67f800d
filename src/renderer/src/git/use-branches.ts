import { formatIpcError } from "@renderer/util/ipc-error";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useCallback, useEffect, useState } from "react";

interface Repository {
  /** Null when HEAD is detached. */
  branch: string | null;
  branches: string[];
}

async function readRepository(): Promise<Repository | null> {
  const { git } = oruDesktop;
  const [{ branch, head }, branches] = await Promise.all([git.status(), git.localBranches()]);
  if (!branch && !head) return null;
  // Git doesn't list a branch before its first commit.
  return { branch, branches: branch && !branches.includes(branch) ? [branch, ...branches] : branches };
}

/** The active workspace's branches, kept in step with what happens outside the application. */
export function useBranches() {
  const [guard] = useState(createStaleGuard);
  const [repository, setRepository] = useState<Repository | null>(null);
  const [loadError, setLoadError] = useState<string | null>(null);
  /** Every file change reads again: the same failure, once dismissed, stays dismissed. */
  const [dismissed, setDismissed] = useState<string | null>(null);

  const refresh = useCallback(async () => {
    const isLatest = guard.begin();
    try {
      const read = await readRepository();
      if (!isLatest()) return;
      setRepository(read);
      setLoadError(null);
      setDismissed(null);
    } catch (error) {
      if (isLatest()) setLoadError(formatIpcError(error));
    }
  }, [guard]);

  useEffect(() => {
    void refresh();
    window.addEventListener("focus", refresh);
    const unsubscribe = oruDesktop.onFileChange(refresh);
    return () => {
      window.removeEventListener("focus", refresh);
      unsubscribe();
    };
  }, [refresh]);

  return {
    repository,
    loadError: loadError === dismissed ? null : loadError,
    refresh,
    dismissLoadError: () => setDismissed(loadError),
  };
}
