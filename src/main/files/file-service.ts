/*
 * Serves one workspace folder: its tree, searches, reads, writes, git state and change notices. A
 * path to read or write first goes through `resolveInsideWorkspace`, and what comes back is the
 * path that gets used; the diffs hand theirs to the git helpers as given. The tree, both searches
 * and the file watcher share one ignore rule, so they leave out the same entries. The two watchers
 * are started and stopped independently, and each runs until its own stop method is called.
 */
import { constants, mkdir, readFile, stat } from "node:fs/promises";
import { homedir } from "node:os";
import { basename, dirname } from "node:path";
import { discardPatches } from "@main/git/discard-patches";
import { watchGitHead } from "@main/git/git-head-watcher";
import { readStagedDiff, readWorkingDiff } from "@main/git/workspace-diff";
import { readGitBranch, readGitPrefix, readGitStatus } from "@main/git/workspace-status";
import { saveFile } from "@main/storage/save-file";
import { describeWriteError } from "@main/util/fs-errors";
import { resolveInsideWorkspace } from "@main/util/workspace-paths";
import { rankFileResults } from "@shared/files/rank-file-results";
import { MAX_CONTENT_RESULTS } from "@shared/files/search-text";
import { type FileChangeEvent, WHOLE_TREE_CHANGE } from "@shared/files/types";
import { t } from "@shared/i18n/translate";
import type { Unsubscribe } from "@shared/util/emitter";
import { readEditableFile } from "./editable-file";
import { findFiles, matchContent, matchName } from "./file-search";
import { buildFileTree } from "./file-tree";
import { watchFiles } from "./file-watcher";
import type { FilePlace } from "./folder-listing";
import { createIgnoreRule, type IgnoreRule } from "./ignore-rule";
import { readFileEdits } from "./kept-edits";

const DEFAULT_TREE_DEPTH = 4;
const MAX_NAME_RESULTS = 50;

// Opening a named pipe would wait for its other end, and hold one of the host's few file threads meanwhile.
const READ_FLAGS = constants.O_RDONLY | constants.O_NONBLOCK;

type ChangeListener = (change: FileChangeEvent) => void;

/** Everything the page may know about one workspace folder, and do to it. Paths are absolute or relative to it. */
export class FileService {
  private readonly root: FilePlace;
  private readonly isIgnoredEntry: IgnoreRule;
  private stopFileWatcher: Unsubscribe | undefined;
  private stopGitWatcher: Unsubscribe | undefined;
  private discardingDiff = false;

  constructor(
    readonly workspacePath: string,
    homePath = homedir(),
  ) {
    this.root = { name: basename(workspacePath), path: workspacePath, relativePath: "" };
    this.isIgnoredEntry = createIgnoreRule(workspacePath, homePath);
  }

  /** Below that depth only the opened folders are read, given by their relative paths. */
  getFileTree(maxDepth = DEFAULT_TREE_DEPTH, opened: readonly string[] = []) {
    // With a depth of 4, folders at depths 0 to 3 are read. One at depth 4 appears without
    // children unless it is among the opened.
    return buildFileTree(this.root, maxDepth, new Set(opened), this.isIgnoredEntry);
  }

  /** Of more matches than wanted, the closest; all in the order of the tree. */
  async searchFiles(searched: string, maxResults = MAX_NAME_RESULTS) {
    const query = searched.trim();
    // The closest match may come last in the walk, so a query needs all of them. An empty one has
    // nothing to rank by, and the walk may end at the limit.
    const limit = query ? Number.POSITIVE_INFINITY : maxResults;
    const found = await findFiles(this.root, this.isIgnoredEntry, matchName(query), limit);
    // Membership goes by object identity: the ranking has to return the found objects themselves,
    // not copies. Of 80 matches the best 50 stay, still in the order they were found.
    const closest = new Set(rankFileResults(found, query).slice(0, maxResults));
    return found.filter((file) => closest.has(file));
  }

  searchContent(query: string, maxResults = MAX_CONTENT_RESULTS) {
    // Unlike a name search, this passes the query on untrimmed and takes the first matches of the
    // walk without ranking them.
    return findFiles(this.root, this.isIgnoredEntry, matchContent(query), maxResults);
  }

  async readFileContent(filePath: string): Promise<string> {
    const path = await resolveInsideWorkspace(this.workspacePath, filePath, "read");
    return readFile(path, { encoding: "utf8", flag: READ_FLAGS });
  }

  async readEditableFile(filePath: string) {
    return readEditableFile(await resolveInsideWorkspace(this.workspacePath, filePath, "read"));
  }

  async readKeptEdits(filePath: string) {
    return readFileEdits(
      await resolveInsideWorkspace(this.workspacePath, filePath, "read"),
      this.workspacePath,
    );
  }

  async fileExists(filePath: string): Promise<boolean> {
    const path = await resolveInsideWorkspace(this.workspacePath, filePath, "read");
    // A folder and a path that can't be examined both give false. An error from the resolving
    // above is not caught here and rejects.
    return stat(path).then(
      (stats) => stats.isFile(),
      () => false,
    );
  }

  /** A missing folder is made only if asked for. */
  async writeFileContent(filePath: string, content: string, makesFolder = false): Promise<void> {
    const path = await resolveInsideWorkspace(this.workspacePath, filePath, "write");
    try {
      // Inside the `try`, so that a folder that can't be made is described in the same way as a
      // failed write.
      if (makesFolder) await mkdir(dirname(path), { recursive: true });
      await saveFile(path, content);
    } catch (error) {
      throw describeWriteError(error, path);
    }
  }

  getGitStatus() {
    return readGitStatus(this.workspacePath);
  }

  getGitBranch() {
    return readGitBranch(this.workspacePath);
  }

  getGitPrefix() {
    return readGitPrefix(this.workspacePath);
  }

  getFileDiff(filePath?: string) {
    return readWorkingDiff(this.workspacePath, { filePath });
  }

  getStagedDiff(filePath?: string) {
    return readStagedDiff(this.workspacePath, filePath);
  }

  async discardFileDiff(patches: readonly string[]): Promise<void> {
    // A second discard is refused, not queued. The flag is set before the first wait, so two calls
    // in quick succession can't both get through.
    if (this.discardingDiff) throw new Error(t("diff.discard.busy"));
    this.discardingDiff = true;
    try {
      await discardPatches(this.workspacePath, patches);
    } finally {
      // Cleared after a failure as well; otherwise one failed discard would block all later ones
      // on this object.
      this.discardingDiff = false;
    }
  }

  startWatching(onChange: ChangeListener): void {
    // Without this, a second start would overwrite the stop function of the first watcher, which
    // would then run on with no way to end it.
    this.stopWatching();
    this.stopFileWatcher = watchFiles(this.workspacePath, this.isIgnoredEntry, onChange);
  }

  stopWatching(): void {
    this.stopFileWatcher?.();
    // Forgotten once called, so stopping twice, or before any start, does nothing.
    this.stopFileWatcher = undefined;
  }

  startGitWatching(onChange: ChangeListener): void {
    this.stopGitWatching();
    // Which files differ after a change of the Git head isn't known here, so the whole tree is
    // reported as changed.
    this.stopGitWatcher = watchGitHead(this.workspacePath, () => onChange(WHOLE_TREE_CHANGE));
  }

  stopGitWatching(): void {
    this.stopGitWatcher?.();
    this.stopGitWatcher = undefined;
  }
}
