/*
 * Works out the folder that holds a project's sessions and finds the newest session file in one.
 * Both kinds build the folder's name from the project's path, but quon shortens paths inside the
 * home or temporary folder.
 */
import { existsSync, readdirSync, realpathSync, statSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { isAbsolute, join, relative } from "node:path";

const hyphenate = (path) => path.replace(/[/\\:]/g, "-");
const physical = (path) => (existsSync(path) ? realpathSync(path) : path);

/**
 * `/work/app` becomes `--work-app--`.
 */
const oruDirName = (project) => `--${hyphenate(project.replace(/^\//, ""))}--`;

function pathInside(folder, project) {
  // Both paths are resolved first, so a folder reached through a symbolic link still matches. The
  // result is undefined for a project outside and empty for the folder itself, so callers must
  // compare with undefined.
  const path = relative(physical(folder), physical(project));
  return path.startsWith("..") || isAbsolute(path) ? undefined : hyphenate(path);
}

function quonDirName(project, home) {
  const inHome = pathInside(home, project);
  // With the home `/home/u`, `/home/u/code/app` becomes `-code-app`.
  if (inHome !== undefined) return `-${inHome}`;
  const inTemp = pathInside(tmpdir(), project);
  if (inTemp === undefined) return oruDirName(physical(project));
  return inTemp ? `-tmp-${inTemp}` : "-tmp";
}

/** Where an engine of this kind keeps a project's sessions, for a process with this environment. */
export function projectDirectory(kind, project, env = process.env) {
  const home = env.HOME || homedir();
  const agentDir = env[`${kind.toUpperCase()}_CODING_AGENT_DIR`] || join(home, `.${kind}`, "agent");
  return join(agentDir, "sessions", kind === "quon" ? quonDirName(project, home) : oruDirName(project));
}

export function newestSessionFile(directory) {
  const names = existsSync(directory) ? readdirSync(directory) : [];
  const files = names.filter((name) => name.endsWith(".jsonl")).map((name) => join(directory, name));
  // Gives undefined when there is no session file.
  return files.sort((a, b) => statSync(b).mtimeMs - statSync(a).mtimeMs)[0];
}
