import { resolve } from "node:path";

const WORKSPACE_ROOT_DEPTH = 0;

/** Dependencies, build output and caches: at every depth, and files of these names too. */
const IGNORED_DIRS = new Set([
  "node_modules",
  ".git",
  ".next",
  "dist",
  "build",
  "out",
  ".cache",
  "__pycache__",
  ".venv",
  "venv",
  ".tox",
  "target",
  "coverage",
  ".nyc_output",
]);

const HOME_TOOLING_IGNORED = new Set([
  ".npm",
  ".pnpm-store",
  ".yarn",
  ".bun",
  ".nvm",
  ".cargo",
  ".rustup",
  ".gradle",
  ".m2",
  ".local",
  ".docker",
  ".codex",
  ".gemini",
  ".Trash",
]);

const DARWIN_HOME_IGNORED = new Set(["Library"]);

const WIN32_PROFILE_IGNORED = new Set([
  "appdata",
  "application data",
  "local settings",
  "cookies",
  "recent",
  "sendto",
  "start menu",
  "templates",
  "nethood",
  "printhood",
  "my documents",
  "my music",
  "my pictures",
  "my videos",
]);
const WIN32_REGISTRY_PREFIX = "ntuser.";

/** Whether an entry is left out; the workspace folder's own entries have the depth 0. */
export type IgnoreRule = (name: string, depth: number) => boolean;

export function isIgnoredHomeRootDirName(name: string, platform = process.platform): boolean {
  if (HOME_TOOLING_IGNORED.has(name)) return true;
  if (platform === "darwin") return DARWIN_HOME_IGNORED.has(name);
  const folded = name.toLowerCase();
  return (
    platform === "win32" && (WIN32_PROFILE_IGNORED.has(folded) || folded.startsWith(WIN32_REGISTRY_PREFIX))
  );
}

/** The one rule of the tree, the searches and the watcher. A project's own ".cargo" stays visible. */
export function createIgnoreRule(workspacePath: string, homePath: string): IgnoreRule {
  const isHomeWorkspace = resolve(workspacePath) === resolve(homePath);
  return (name, depth) =>
    IGNORED_DIRS.has(name) ||
    (isHomeWorkspace && depth === WORKSPACE_ROOT_DEPTH && isIgnoredHomeRootDirName(name));
}
