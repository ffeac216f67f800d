import { workspaceRelativeGitPath } from "@renderer/util/workspace-path";
import {
  canDiscardGitPatch,
  type GitDiffPaths,
  gitDiffHeaderNames,
  gitDiffPaths,
  HUNK_HEADER,
  splitGitDiff,
} from "@shared/git/git-diff";

export interface DiffLine {
  type: "hunk" | "add" | "remove" | "context";
  content: string;
  oldLine?: number;
  newLine?: number;
}

export interface DiffFile {
  /** Exactly as git wrote it: the host discards only a patch that equals its own. */
  patch: string;
  /** From the repository root; null when a name can't be read exactly. */
  paths: GitDiffPaths | null;
  label: string;
  isNew: boolean;
  isDeleted: boolean;
  /** Also a file that is too large to be compared. */
  isBinary: boolean;
  canDiscard: boolean;
  /** Each begins with its "@@" line. Read when first asked for, since most files are never opened. */
  readonly hunks: DiffLine[][];
  added: number;
  removed: number;
}

/** The files on screen, and the paths that a commit of them records. */
export interface CommitSelection {
  files: number;
  paths: string[];
}

function parseHunks(patch: string): DiffLine[][] {
  const hunks: DiffLine[][] = [];
  let oldLine = 0;
  let newLine = 0;
  for (const line of patch.split("\n")) {
    const hunk = hunks.at(-1);
    const content = line.slice(1);
    if (line.startsWith("@@")) {
      const [, oldStart = oldLine, newStart = newLine] = HUNK_HEADER.exec(line) ?? [];
      [oldLine, newLine] = [Number(oldStart), Number(newStart)];
      hunks.push([{ type: "hunk", content: line }]);
    } else if (line[0] === "+") hunk?.push({ type: "add", content, newLine: newLine++ });
    else if (line[0] === "-") hunk?.push({ type: "remove", content, oldLine: oldLine++ });
    else if (line[0] === " ")
      hunk?.push({ type: "context", content, oldLine: oldLine++, newLine: newLine++ });
  }
  return hunks;
}

function countOf(part: string, text: string): number {
  let count = 0;
  for (let at = text.indexOf(part); at >= 0; at = text.indexOf(part, at + 1)) count++;
  return count;
}

function parsePatch(patch: string): DiffFile {
  const paths = gitDiffPaths(patch);
  const [header = ""] = patch.split("\n@@", 1);
  const isNew = header.includes("\nnew file mode");
  // The host sends an untracked file as text, whatever it holds.
  const isBinary = header.includes("\nBinary files ") || (isNew && patch.includes("\0"));
  const body = isBinary ? "" : patch.slice(header.length);
  let hunks: DiffLine[][] | undefined;
  return {
    patch,
    paths,
    label: paths?.newPath ?? gitDiffHeaderNames(patch),
    isNew,
    isDeleted: header.includes("\ndeleted file mode"),
    isBinary,
    canDiscard: canDiscardGitPatch(patch),
    get hunks() {
      hunks ??= parseHunks(body);
      return hunks;
    },
    added: countOf("\n+", body),
    removed: countOf("\n-", body),
  };
}

/** A patch that is among the `known` files stays that same object, so that it is neither read nor drawn again. */
export function parseDiff(diffText: string, known: DiffFile[] = []): DiffFile[] {
  const byHeader = new Map(known.map((file) => [gitDiffHeaderNames(file.patch), file]));
  return splitGitDiff(diffText).map((patch) => {
    const file = byHeader.get(gitDiffHeaderNames(patch));
    return file?.patch === patch ? file : parsePatch(patch);
  });
}

/** Both sides of a rename; none for a name that can't be read. */
export function pathsOf({ paths }: DiffFile): string[] {
  return paths ? [paths.oldPath, paths.newPath] : [];
}

export function diffCommitSelection(files: DiffFile[]): CommitSelection {
  return { files: files.length, paths: [...new Set(files.flatMap(pathsOf))] };
}

export type OpenableFile = Pick<DiffFile, "paths" | "isDeleted">;

/** The file's path inside the workspace; null when there is nothing to open. */
export function openableDiffPath({ paths, isDeleted }: OpenableFile, gitPrefix: string): string | null {
  return paths && !isDeleted ? workspaceRelativeGitPath(paths.newPath, gitPrefix) : null;
}
