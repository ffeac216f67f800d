/*
 * Lists the places where the command-line program may be installed and probes those around a
 * single folder or prefix. A prefix is searched for the package's script first and for its shims
 * after that, while the list of common locations is returned unprobed. Paths are joined by the
 * rules of the platform that the dependencies name.
 */
import { firstExisting, firstFile, homeOf, pathsOf, type ResolutionDeps } from "./resolution-deps";

export const ORU_PACKAGE = "@vendrel/oru-coding-agent";
const ORU_CLI_REL = `node_modules/${ORU_PACKAGE}/dist/cli.js`;

export function findCliJsNear(deps: ResolutionDeps, dir: string): Promise<string | null> {
  // "lib" suits a prefix and "../lib" its bin folder: from /usr/local/bin, the latter leads to
  // /usr/local/lib/node_modules.
  const scripts = [".", "lib", "..", "../lib"].map((near) => pathsOf(deps).join(dir, near, ORU_CLI_REL));
  return firstExisting(deps, scripts);
}

/** The script is preferred to a shim, since it needs no command interpreter. */
export async function resolveFromPrefix(deps: ResolutionDeps, prefix: string): Promise<string | null> {
  const names = deps.isWindows ? ["oru.cmd", "oru.ps1", "oru.exe"] : ["bin/oru", "oru"];
  const shims = names.map((name) => pathsOf(deps).join(prefix, name));
  return (await findCliJsNear(deps, prefix)) ?? firstFile(deps, shims);
}

export function commonLocations(deps: ResolutionDeps): string[] {
  const { join } = pathsOf(deps);
  const { APPDATA, LOCALAPPDATA, ProgramFiles } = deps.env;
  if (deps.isWindows) {
    // An unset variable adds no entries, since a join without its base would give a relative path.
    const inNpmFolder = (base?: string) =>
      base ? [join(base, "npm", ORU_CLI_REL), join(base, "npm/oru.cmd")] : [];
    return [
      ...inNpmFolder(APPDATA),
      ...inNpmFolder(LOCALAPPDATA),
      join(ProgramFiles ?? "C:\\Program Files", "nodejs", ORU_CLI_REL),
    ];
  }
  const home = homeOf(deps);
  const libraries = [
    `${home}/.npm-global`,
    `${home}/.npm-packages`,
    "/opt/homebrew/lib",
    "/usr/local/lib",
    "/usr/lib",
  ];
  const prefixes = [`${home}/.npm-global`, "/opt/homebrew", "/usr/local", "/usr", `${home}/.local`];
  return [
    ...libraries.map((folder) => join(folder, ORU_CLI_REL)),
    ...prefixes.map((folder) => join(folder, "bin/oru")),
  ];
}
