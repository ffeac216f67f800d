/*
 * Works out which folders to search for programs and looks a name up in them. The PATH can be read
 * from the user's login shell and merged with the current one; the merged text then serves the
 * lookup by name and the question to npm for its global prefix. Each probe has a time limit, and
 * one without a usable answer gives null.
 */
import { LOOKUP_PROBE_TIMEOUT_MS } from "../limits";
import { buildNpmPrefixCommand } from "../process/cmd-escape";
import { fixedFolders } from "../process/program-folders";
import { firstFile, pathsOf, type ResolutionDeps } from "./resolution-deps";

const SHELL_PATH_START = "__ORU_PATH_START__";
const SHELL_PATH_END = "__ORU_PATH_END__";
/**
 * Startup files may print text of their own around the value, so only what lies between the
 * markers is taken, line breaks included.
 */
const BETWEEN_MARKERS = new RegExp(`${SHELL_PATH_START}(.*?)${SHELL_PATH_END}`, "s");
const DEFAULT_WINDOWS_PATHEXT = ".COM;.EXE;.BAT;.CMD";

/** A desktop session often has a far shorter PATH than the user's terminal. */
export async function loginShellPath(deps: ResolutionDeps): Promise<string | null> {
  if (deps.isWindows) return null;
  const shell = deps.env.SHELL || "/bin/bash";
  // In fish PATH is a list, so its entries are joined with colons into the one argument that
  // printf needs here.
  const path = pathsOf(deps).basename(shell) === "fish" ? "(string join : $PATH)" : '"$PATH"';
  const command = `printf '%s%s%s' '${SHELL_PATH_START}' ${path} '${SHELL_PATH_END}'`;
  const output = await deps.capture(shell, ["-i", "-l", "-c", command], {
    shell: false,
    timeoutMs: LOOKUP_PROBE_TIMEOUT_MS,
    pathEnv: deps.env.PATH ?? "",
  });
  return output?.match(BETWEEN_MARKERS)?.[1]?.trim() || null;
}

/**
 * Current entries keep their place and new ones follow: "/a:/b" with "/b:/c:/c" gives "/a:/b:/c".
 */
export function mergePathEntries(current: string, incoming: string, delimiter: string): string {
  const entries = current.split(delimiter).filter(Boolean);
  const added = new Set(incoming.split(delimiter).filter((entry) => entry && !entries.includes(entry)));
  return [...entries, ...added].join(delimiter);
}

/** Entries that depend on the current folder are skipped: engines run inside workspaces. */
export function whichInPath(deps: ResolutionDeps, name: string, pathEnv: string): Promise<string | null> {
  const { join } = pathsOf(deps);
  const extensions = deps.isWindows
    ? (deps.env.PATHEXT || DEFAULT_WINDOWS_PATHEXT).toLowerCase().split(";")
    : [""];
  // The folder outranks the extension: every extension is tried in the first folder before the
  // second is looked at.
  return firstFile(
    deps,
    fixedFolders(pathEnv, deps.isWindows).flatMap((folder) =>
      extensions.map((extension) => join(folder, name + extension)),
    ),
  );
}

export async function npmGlobalPrefix(deps: ResolutionDeps, pathEnv: string): Promise<string | null> {
  const { file, args } = buildNpmPrefixCommand(deps.isWindows);
  const output = await deps.capture(file, args, {
    shell: deps.isWindows,
    timeoutMs: LOOKUP_PROBE_TIMEOUT_MS,
    pathEnv,
  });
  const prefix = output?.trim();
  return prefix && (await deps.exists(prefix)) ? prefix : null;
}
