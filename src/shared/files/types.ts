export interface FileTreeNode {
  name: string;
  path: string;
  /** Joined with "/" on every platform; empty for the root. */
  relativePath: string;
  type: "directory" | "file";
  /** Folders only; empty at the depth limit and when the folder can't be read. */
  children?: FileTreeNode[];
}

export interface FileSearchResult {
  path: string;
  relativePath: string;
  name: string;
  matchType: "filename" | "content";
  /** Content hits only; counted from 1. */
  line?: number;
  snippet?: string;
}

export const MAX_EDITABLE_MEGABYTES = 10;

/** `content` has its byte order mark and its line ends. Unless `isUtf8`, writing it back would damage the file. */
export type EditableFile =
  { kind: "text"; content: string; isUtf8: boolean } | { kind: "missing" | "notText" | "tooLarge" };

/** What the user typed into a file and hasn't saved. */
export interface KeptEdits {
  path: string;
  /** As the editor has it. */
  text: string;
  /** The SHA-256 of what the file held when the edits began. */
  savedDigest: string;
}

/** One event stands for a whole burst of changes and names only the last of them. */
export interface FileChangeEvent {
  changeType: "add" | "change" | "unlink" | "addDir" | "unlinkDir";
  relativePath: string;
}

/** Anything may have changed: HEAD moved, or the list of branches is another. */
export const WHOLE_TREE_CHANGE: FileChangeEvent = Object.freeze({ changeType: "change", relativePath: "." });

/** `index` and `worktree` are git's two status letters. */
export interface GitFileStatus {
  index: string;
  worktree: string;
  isStaged: boolean;
}

/** By path from the repository root; a renamed file stands under its new path. */
export type GitFileStatusMap = Record<string, GitFileStatus>;
