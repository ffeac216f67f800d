// One watch for each folder and none for a file: 50,000 of those take the host ten seconds to set up.
import { type FSWatcher, watch } from "node:fs";
import { lstat } from "node:fs/promises";
import { join, relative } from "node:path";
import type { FileChangeEvent } from "@shared/files/types";
import type { Unsubscribe } from "@shared/util/emitter";
import { errorCode } from "@shared/util/errors";
import { listEntries } from "./folder-listing";
import type { IgnoreRule } from "./ignore-rule";

const WATCH_DEPTH = 4;
/** Both how long an entry must rest before it counts as written, and the pause that ends a burst. */
const WATCH_DEBOUNCE_MS = 250;

/** Protected folders and entries that vanish: common, and worth one line per workspace. */
const EXPECTED_ERROR_CODES = new Set(["EPERM", "EACCES", "ENOENT"]);
const watchErrorLogged = new Set<string>();

function reportWatchError(workspacePath: string, error: unknown): void {
  const code = errorCode(error) ?? "";
  const key = `${code} ${workspacePath}`;
  if (!EXPECTED_ERROR_CODES.has(code)) {
    console.warn("[FileService] watch error:", error);
  } else if (!watchErrorLogged.has(key)) {
    watchErrorLogged.add(key);
    console.warn(`[FileService] watch ${code} under ${workspacePath} (further ${code} suppressed)`);
  }
}

interface WatchListener {
  isIgnored: IgnoreRule;
  onChange(changeType: FileChangeEvent["changeType"], path: string): void;
  onError(error: unknown): void;
}

/** A folder's entries, and through watches of their own those of its folders. Links are not followed. */
class FolderWatch {
  /** Settles when every watch below stands. */
  readonly ready: Promise<void>;
  private readonly entries = new Map<string, FolderWatch | "file">();
  private readonly resting = new Map<string, NodeJS.Timeout>();
  /** Made, removed or moved since they were last looked at. */
  private readonly renamed = new Set<string>();
  private watcher: FSWatcher | undefined;
  private closed = false;

  constructor(
    private readonly path: string,
    private readonly depth: number,
    private readonly listener: WatchListener,
  ) {
    this.ready = this.start().catch(listener.onError);
  }

  close(): void {
    this.closed = true;
    this.watcher?.close();
    for (const timer of this.resting.values()) clearTimeout(timer);
    for (const entry of this.entries.values()) if (entry !== "file") entry.close();
  }

  private async start(): Promise<void> {
    if (this.depth > WATCH_DEPTH) return;
    this.watcher = watch(this.path, (type, name) => name && this.touch(name, type === "rename"));
    this.watcher.on("error", this.listener.onError);
    const listed = await listEntries(this.path, this.depth, this.listener.isIgnored);
    if (this.closed) return;
    const below: Promise<void>[] = [];
    for (const entry of listed) {
      if (this.entries.has(entry.name)) continue;
      if (entry.isDirectory()) below.push(this.enter(entry.name));
      else this.entries.set(entry.name, "file");
    }
    await Promise.all(below);
  }

  private enter(name: string): Promise<void> {
    const folder = new FolderWatch(join(this.path, name), this.depth + 1, this.listener);
    this.entries.set(name, folder);
    return folder.ready;
  }

  /** Each entry rests by itself, so that a log which never does holds up no other. */
  private touch(name: string, isRename: boolean): void {
    if (this.listener.isIgnored(name, this.depth)) return;
    if (isRename) this.renamed.add(name);
    clearTimeout(this.resting.get(name));
    this.resting.set(
      name,
      setTimeout(() => void this.look(name), WATCH_DEBOUNCE_MS),
    );
  }

  private async look(name: string): Promise<void> {
    this.resting.delete(name);
    const wasRenamed = this.renamed.delete(name);
    const path = join(this.path, name);
    const now = await lstat(path).catch(() => null);
    if (this.closed) return;
    const known = this.entries.get(name);
    if (known instanceof FolderWatch) {
      if (now?.isDirectory() && !wasRenamed) return;
      // A folder made anew under the same name is not the one that was watched.
      known.close();
    }

    if (!now) {
      if (this.entries.delete(name)) this.listener.onChange(known === "file" ? "unlink" : "unlinkDir", path);
    } else if (now.isDirectory()) {
      await this.enter(name);
      if (!this.closed) this.listener.onChange("addDir", path);
    } else {
      this.entries.set(name, "file");
      this.listener.onChange(known === "file" ? "change" : "add", path);
    }
  }
}

/** Reports one event, the last, for each burst of changes. */
export function watchFiles(
  workspacePath: string,
  isIgnored: IgnoreRule,
  onChange: (change: FileChangeEvent) => void,
): Unsubscribe {
  let timer: NodeJS.Timeout | undefined;
  const root = new FolderWatch(workspacePath, 0, {
    isIgnored,
    onError: (error) => reportWatchError(workspacePath, error),
    onChange(changeType, path) {
      clearTimeout(timer);
      timer = setTimeout(onChange, WATCH_DEBOUNCE_MS, {
        changeType,
        relativePath: relative(workspacePath, path),
      });
    },
  });
  return () => {
    clearTimeout(timer);
    root.close();
  };
}
