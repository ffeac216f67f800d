import { join, relative, sep } from "node:path";
import { isPathInsideWorkspace } from "@main/util/workspace-paths";
import { FILE_CHANGE_TYPES, type FileChangeEvent } from "@shared/files/types";
import type { Unsubscribe } from "@shared/util/emitter";
import { errorCode } from "@shared/util/errors";
import { watch } from "chokidar";
import type { IgnoreRule } from "./ignore-rule";

const WATCH_DEPTH = 4;
/** Both how long a file's size must rest before it counts as written, and the pause that ends a burst. */
const WATCH_DEBOUNCE_MS = 250;
const WRITE_FINISH_POLL_MS = 50;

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

/** Reports one event, the last, for each burst of changes. */
export function watchFiles(
  workspacePath: string,
  isIgnored: IgnoreRule,
  onChange: (change: FileChangeEvent) => void,
): Unsubscribe {
  const isIgnoredPath = (path: string) =>
    isPathInsideWorkspace(workspacePath, path) &&
    relative(workspacePath, path).split(/[/\\]/).some(isIgnored);
  // Without the final separator, a workspace opened through a link would be watched as that link alone.
  const watcher = watch(join(workspacePath, sep), {
    ignoreInitial: true,
    followSymlinks: false,
    depth: WATCH_DEPTH,
    awaitWriteFinish: { stabilityThreshold: WATCH_DEBOUNCE_MS, pollInterval: WRITE_FINISH_POLL_MS },
    ignored: isIgnoredPath,
  });
  let timer: NodeJS.Timeout | undefined;
  for (const changeType of FILE_CHANGE_TYPES) {
    watcher.on(changeType, (path) => {
      clearTimeout(timer);
      timer = setTimeout(onChange, WATCH_DEBOUNCE_MS, {
        changeType,
        relativePath: relative(workspacePath, path),
      });
    });
  }
  const report = (error: unknown) => reportWatchError(workspacePath, error);
  watcher.on("error", report);

  return () => {
    clearTimeout(timer);
    watcher.close().catch(report);
  };
}
