import { useChatVisible } from "@renderer/store/interface/visibility";
import type { FileTreeNode, GitFileStatusMap } from "@shared/files/types";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useEffect, useState } from "react";

const TREE_DEPTH = 4;
/** For what the watcher can't see: staging, and folders that it may not watch. */
const SAFETY_POLL_MS = 15_000;

export interface LoadedTree {
  root: FileTreeNode;
  branch: string | null;
  gitStatus: GitFileStatusMap;
  /** Leads from the repository's root, where the status map's paths start, to the tree's. */
  gitPrefix: string;
}

type TreeState = LoadedTree | { root: null; folderExists: boolean };

async function readTree(): Promise<TreeState> {
  const { files, workspace } = oruDesktop;
  try {
    const [root, branch, gitStatus, gitPrefix] = await Promise.all([
      files.getTree(TREE_DEPTH),
      files.getGitBranch(),
      files.getGitStatus().catch(() => ({})),
      files.getGitPrefix().catch(() => ""),
    ]);
    return { root, branch, gitStatus, gitPrefix };
  } catch {
    return { root: null, folderExists: await workspace.pathExists().catch(() => true) };
  }
}

/** The tree of one folder, kept up to date while it can be seen. Null until the first answer. */
export function useFileTree(): TreeState | null {
  const [state, setState] = useState<TreeState | null>(null);
  const chatVisible = useChatVisible();

  useEffect(() => {
    if (!chatVisible) return;
    const guard = createStaleGuard();
    async function load() {
      const isLatest = guard.begin();
      const tree = await readTree();
      if (isLatest()) setState(tree);
    }
    const loadIfSeen = () => document.hidden || void load();

    void load();
    const timer = setInterval(loadIfSeen, SAFETY_POLL_MS);
    const unsubscribe = oruDesktop.onFileChange(loadIfSeen);
    window.addEventListener("focus", load);
    return () => {
      guard.begin();
      clearInterval(timer);
      unsubscribe();
      window.removeEventListener("focus", load);
    };
  }, [chatVisible]);

  return state;
}
