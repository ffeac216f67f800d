/*
 * Finds a working quon program by going through candidates from the cheapest source to the
 * dearest: the PATH, the usual install folders, then npm's global prefix. A generator yields files
 * that exist, and the finder takes the first one, or the first that answers a version probe if the
 * caller asks for that. An override given by path skips this search and the probe.
 */
import { LOOKUP_PROBE_TIMEOUT_MS } from "../limits";
import { escapeCmdSpawn, isCmdShim } from "../process/cmd-escape";
import { firstFile, homeOf, isFile, pathsOf, type ResolutionDeps } from "./resolution-deps";
import { npmGlobalPrefix, whichInPath } from "./search-path";

export const QUON_PACKAGE = "@quon/oru-coding-agent";
const VERSION_OUTPUT_PATTERN = /\d+\.\d+/;

/**
 * Only the last part of the path counts, in any case: C:\tools\Quon.CMD matches, /opt/quon-old
 * doesn't.
 */
export const isQuonExecutable = (script: string) => /(^|[\\/])quon(\.(cmd|exe|bat|ps1))?$/i.test(script);

function quonLocations(deps: ResolutionDeps): string[] {
  const { join } = pathsOf(deps);
  const home = homeOf(deps);
  if (!deps.isWindows) {
    const inHome = [".local", ".bun", ".npm-global", ".npm-packages"].map((folder) => `${home}/${folder}`);
    return [...inHome, "/opt/homebrew", "/usr/local", "/usr"].map((prefix) => join(prefix, "bin/quon"));
  }
  const { APPDATA, LOCALAPPDATA, USERPROFILE = home } = deps.env;
  const inside = (base: string | undefined, folder: string) => (base ? [join(base, folder, "quon.exe")] : []);
  return [
    ...inside(APPDATA, "npm"),
    ...inside(LOCALAPPDATA, "npm"),
    ...inside(LOCALAPPDATA, "quon"),
    ...inside(USERPROFILE, ".bun/bin"),
  ];
}

function quonShims(deps: ResolutionDeps, prefix: string): string[] {
  const names = deps.isWindows ? ["quon.cmd", "quon.exe", "quon.ps1"] : ["bin/quon", "quon"];
  return names.map((name) => pathsOf(deps).join(prefix, name));
}

/** One at a time, so that the package manager is asked only when the cheap places gave nothing. */
async function* quonCandidates(deps: ResolutionDeps, pathEnv: string): AsyncGenerator<string> {
  const onPath = await whichInPath(deps, "quon", pathEnv);
  if (onPath) yield onPath;
  for (const path of quonLocations(deps)) if (await isFile(deps, path)) yield path;
  const prefix = await npmGlobalPrefix(deps, pathEnv);
  for (const path of prefix ? quonShims(deps, prefix) : []) if (await isFile(deps, path)) yield path;
}

/**
 * A shim has to go through a shell, so the same flag decides both the escaping and the way it is
 * run; the two must agree.
 */
async function respondsToVersion(deps: ResolutionDeps, script: string, pathEnv: string): Promise<boolean> {
  const shell = isCmdShim(deps.isWindows, script);
  const { file, args } = escapeCmdSpawn(shell, script, ["--version"]);
  const output = await deps.capture(file, args, { shell, timeoutMs: LOOKUP_PROBE_TIMEOUT_MS, pathEnv });
  // A failed probe gives null and so doesn't match. Output needs digits around a dot: "1.4.0"
  // passes, "v2" doesn't.
  return VERSION_OUTPUT_PATTERN.test(output ?? "");
}

export async function findQuon(
  deps: ResolutionDeps,
  pathEnv: string,
  { verify }: { verify: boolean },
): Promise<string | null> {
  for await (const candidate of quonCandidates(deps, pathEnv)) {
    if (!verify || (await respondsToVersion(deps, candidate, pathEnv))) return candidate;
  }
  return null;
}

/**
 * A folder is searched as an install prefix, and any other path is taken as the program itself.
 * Null means that no such file exists.
 */
export async function resolveQuonOverride(deps: ResolutionDeps, path: string): Promise<string | null> {
  return firstFile(deps, (await deps.isDirectory(path)) ? quonShims(deps, path) : [path]);
}
