import { existsSync, readFileSync, statSync } from "node:fs";
import { homedir } from "node:os";
import { basename, dirname, join, resolve } from "node:path";
import { expandHome, foldName, physicalPath } from "./paths";

// Git runs the programs that its configuration names, and the application runs git all the time.

/** With what Windows ignores after a name, and its short form. */
const DOT_GIT = /^(\.git[. ]*|git~\d)(:.*)?$/;
/** Git takes any folder that has one of these sets for a repository, whatever its name. */
const GIT_DIR_SIGNS = [
  ["HEAD", "objects", "refs"],
  ["HEAD", "commondir"],
];
const INCLUDED_FILES = /(?:^|\])\s*path\s*=\s*"?([^"#;\r\n]+)/gim;
/** In a repository's own configuration: monitors, filters, pagers, hooks; and what a partial clone lacks is fetched. */
const NAMES_PROGRAMS =
  /(?:^|\])\s*(?:\[\s*(?:hook|include|pager)|fsmonitor|clean|process|pager|promisor|partialclone)/im;
/** In the user's, where it may lead into the repository. */
const NAMES_MONITOR = /fsmonitor\s*=\s*(?!true|false)/i;
const HOOK_FOLDERS = /hookspath(.*)/gi;
const PLAIN_VALUE = /^\s*=\s*([\w./~-]+)\s*$/;
/** Runs when `git status` has brought the index up to date. */
const STATUS_HOOK = "post-index-change";

/** Also when writing this path is what would make a folder one. */
export function isInGitDirectory(path: string): boolean {
  const folder = dirname(path);
  if (folder === path) return false;
  const name = foldName(basename(path));
  const isPresent = (sign: string) => foldName(sign) === name || existsSync(join(folder, sign));
  if (DOT_GIT.test(name) || GIT_DIR_SIGNS.some((signs) => signs.every(isPresent))) return true;
  // A checkout may lie inside a bare repository, and its files are ordinary ones.
  return !existsSync(join(folder, ".git")) && isInGitDirectory(folder);
}

function textOf(path: string): string {
  try {
    return statSync(path).isFile() ? readFileSync(path, "utf8") : "";
  } catch {
    return "";
  }
}

interface Repository {
  top: string;
  /** Shared by all its checkouts. */
  commonDir: string;
  configFiles: string[];
}

function repositoryOf(folder: string): Repository | undefined {
  const dotGit = join(folder, ".git");
  if (!existsSync(dotGit)) return dirname(folder) === folder ? undefined : repositoryOf(dirname(folder));
  const gitDir = resolve(folder, /^gitdir: (.+)/.exec(textOf(dotGit))?.[1] ?? ".git");
  const commonDir = resolve(gitDir, textOf(join(gitDir, "commondir")).trim());
  const configFiles = [join(commonDir, "config"), join(gitDir, "config.worktree")];
  return { top: folder, commonDir, configFiles };
}

/** The real places of the user's and the repository's configuration, and of every file that they include. */
export function gitConfigFiles(cwd: string): string[] {
  const { GIT_CONFIG_GLOBAL, XDG_CONFIG_HOME } = process.env;
  const found = new Set<string>();
  function add(file: string) {
    const real = physicalPath(file, cwd);
    if (found.has(real)) return;
    found.add(real);
    for (const [, included = ""] of textOf(real).matchAll(INCLUDED_FILES)) {
      add(resolve(dirname(file), expandHome(included.trim())));
    }
  }
  if (GIT_CONFIG_GLOBAL) add(GIT_CONFIG_GLOBAL);
  add(join(homedir(), ".gitconfig"));
  add(join(XDG_CONFIG_HOME || join(homedir(), ".config"), "git", "config"));
  repositoryOf(cwd)?.configFiles.forEach(add);
  return [...found];
}

/** Whether `git status` may run or fetch something that the repository, and not the user, has chosen. */
export function statusStartsPrograms(cwd: string): boolean {
  // Git would take the folder itself for the repository.
  if (isInGitDirectory(join(cwd, "any"))) return true;
  const repository = repositoryOf(cwd);
  if (!repository) return false;
  const { top, commonDir, configFiles } = repository;
  const texts = gitConfigFiles(cwd).map(textOf);
  const hookFolders = texts
    .flatMap((text) =>
      Array.from(text.matchAll(HOOK_FOLDERS), ([, value = ""]) => PLAIN_VALUE.exec(value)?.[1]),
    )
    .map((folder) => folder && resolve(top, expandHome(folder)));
  return (
    configFiles.some((file) => NAMES_PROGRAMS.test(textOf(file))) ||
    texts.some((text) => NAMES_MONITOR.test(text)) ||
    [join(commonDir, "hooks"), ...hookFolders].some(
      (folder) => !folder || existsSync(join(folder, STATUS_HOOK)),
    ) ||
    // Git starts itself in each submodule, under that one's own configuration.
    [join(top, ".gitmodules"), join(commonDir, "modules")].some((place) => existsSync(place))
  );
}
