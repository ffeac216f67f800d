import { existsSync, type FSWatcher, watch } from "node:fs";
import { readdir } from "node:fs/promises";
import { join } from "node:path";
import type { Unsubscribe } from "@shared/util/emitter";
import { resolveGitPath } from "./git-repository";
import { gitValue, outputLines } from "./run-git";

const GIT_FOLDER_NAME = ".git";
const HEAD_FILE_NAME = "HEAD";
const PACKED_REFS_FILE_NAME = "packed-refs";
const LOCAL_BRANCHES_DIR = join("refs", "heads");
const DEBOUNCE_MS = 300;

async function foldersBelow(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const subfolders = entries.filter((entry) => entry.isDirectory());
  const below = await Promise.all(subfolders.map((entry) => foldersBelow(join(folder, entry.name))));
  return [folder, ...below.flat()];
}

/** Git replaces a ref by renaming a lock file over it, which would end a watch on the file itself. */
function watchFolder(folder: string, onChange: () => void, onlyName?: string): FSWatcher[] {
  try {
    const watcher = watch(folder, { persistent: false }, (_event, name) => {
      if (!onlyName || !name || name === onlyName) onChange();
    });
    return [watcher.on("error", () => watcher.close())];
  } catch {
    return [];
  }
}

/** Reports, once per burst, that HEAD moved or the local branches changed, and that the folder became a repository. */
export function watchGitHead(cwd: string, onChange: () => void): Unsubscribe {
  let watchers: FSWatcher[] = [];
  let timer: NodeJS.Timeout | undefined;
  let stopped = false;

  function watchInstead(next: FSWatcher[]): void {
    for (const watcher of watchers) watcher.close();
    watchers = next;
  }

  // Each folder of branches has its own watch: on Linux a recursive one follows files, and loses them.
  async function attach(gitDir: string, commonDir: string): Promise<void> {
    const branchFolders = await foldersBelow(join(commonDir, LOCAL_BRANCHES_DIR));
    if (stopped) return;
    const changed = () => {
      clearTimeout(timer);
      timer = setTimeout(async () => {
        if (existsSync(join(gitDir, HEAD_FILE_NAME))) await attach(gitDir, commonDir);
        else await start().catch(awaitRepository);
        if (!stopped) onChange();
      }, DEBOUNCE_MS).unref();
    };
    watchInstead([
      ...watchFolder(gitDir, changed, HEAD_FILE_NAME),
      ...watchFolder(commonDir, changed, PACKED_REFS_FILE_NAME),
      ...branchFolders.flatMap((folder) => watchFolder(folder, changed)),
    ]);
  }

  async function start(): Promise<void> {
    const output = await gitValue(["rev-parse", "--absolute-git-dir", "--git-common-dir"], cwd);
    const [gitDir, commonDir] = outputLines(output);
    if (gitDir && commonDir) await attach(gitDir, await resolveGitPath(cwd, commonDir));
  }

  function awaitRepository(): void {
    if (stopped) return;
    const made = () =>
      start().then(
        () => stopped || onChange(),
        () => {},
      );
    const appeared = () => {
      clearTimeout(timer);
      timer = setTimeout(made, DEBOUNCE_MS).unref();
    };
    watchInstead(watchFolder(cwd, appeared, GIT_FOLDER_NAME));
  }

  start().catch(awaitRepository);

  return () => {
    stopped = true;
    clearTimeout(timer);
    for (const watcher of watchers) watcher.close();
  };
}
