import { useChatVisible } from "@renderer/store/interface/visibility";
import type { FileTreeNode, GitFileStatusMap } from "@shared/files/types";
import { useEffect, useState } from "react";
import { subscribeDisk } from "../subscribe-disk";

const TREE_DEPTH = 4;

export interface GitState {
  branch: string | null;
  gitStatus: GitFileStatusMap;
  /** Leads from the repository's root, where the status map's paths start, to the tree's. */
  gitPrefix: string;
}

type TreeState = { root: FileTreeNode } | { root: null; folderExists: boolean };

const NO_GIT: GitState = { branch: null, gitStatus: {}, gitPrefix: "" };

async function readTree(opened: string[]): Promise<TreeState> {
  try {
    return { root: await oruDesktop.files.getTree(TREE_DEPTH, opened) };
  } catch {
    return { root: null, folderExists: await oruDesktop.workspace.pathExists().catch(() => true) };
  }
}

async function readGit(): Promise<GitState> {
  const { files } = oruDesktop;
  const [branch, gitStatus, gitPrefix] = await Promise.all([
    files.getGitBranch().catch(() => null),
    files.getGitStatus().catch(() => ({})),
    files.getGitPrefix().catch(() => ""),
  ]);
  return { branch, gitStatus, gitPrefix };
}

/** One read at a time, and one more for all that were asked for meanwhile: a busy agent must not pile them up. */
function createReader<Answer>(ask: () => Promise<Answer>, show: (answer: Answer) => void) {
  let isWanted = false;
  let isReading = false;
  let isStopped = false;
  return {
    async read(): Promise<void> {
      isWanted = true;
      if (isReading) return;
      isReading = true;
      while (isWanted && !isStopped) {
        isWanted = false;
        const answer = await ask();
        if (!isStopped) show(answer);
      }
      isReading = false;
    },
    stop(): void {
      isStopped = true;
    },
  };
}

/** One folder's tree, kept up to date while it can be seen; null until the first answer. It never waits for git. */
export function useFileTree() {
  const [opened, setOpened] = useState<string[]>([]);
  const [tree, setTree] = useState<TreeState | null>(null);
  const [git, setGit] = useState(NO_GIT);
  const chatVisible = useChatVisible();

  useEffect(() => {
    if (!chatVisible) return;
    const readers = [createReader(() => readTree(opened), setTree), createReader(readGit, setGit)];
    function load() {
      for (const reader of readers) void reader.read();
    }

    load();
    const unsubscribe = subscribeDisk(load);
    return () => {
      for (const reader of readers) reader.stop();
      unsubscribe();
    };
  }, [chatVisible, opened]);

  /** An opened folder on the last level would look empty. Only that one is read, as its neighbours may be huge. */
  function readBelow({ relativePath }: FileTreeNode): void {
    if (relativePath.split("/").length < TREE_DEPTH || opened.includes(relativePath)) return;
    setOpened([...opened, relativePath]);
  }

  return { tree, git, readBelow };
}
