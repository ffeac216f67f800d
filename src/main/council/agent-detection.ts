import { getOruCli } from "@main/engine/lookup/oru-cli";
import {
  firstExisting,
  homeOf,
  pathsOf,
  RESOLUTION_DEPS,
  type ResolutionDeps,
} from "@main/engine/lookup/resolution-deps";
import { npmGlobalPrefix, whichInPath } from "@main/engine/lookup/search-path";
import { COUNCIL_AGENT_IDS, type CouncilAgentId } from "@shared/council/council-config";
import type { DetectedAgent } from "@shared/council/types";

/** Most likely first. */
function installFolders(deps: ResolutionDeps): string[] {
  const { join } = pathsOf(deps);
  const below = (root: string | undefined, folder: string) => (root ? [join(root, folder)] : []);
  if (deps.isWindows) {
    return [
      ...below(deps.env.APPDATA, "npm"),
      ...below(deps.env.LOCALAPPDATA, "npm"),
      "C:\\Program Files\\nodejs",
    ];
  }
  const home = homeOf(deps);
  return [
    "/opt/homebrew/bin",
    "/usr/local/bin",
    "/usr/bin",
    ...below(home, ".local/bin"),
    ...below(home, ".npm-global/bin"),
  ];
}

/** Looks beyond PATH, which is poorer in a desktop session than in a terminal, and remembers nothing. */
export async function findInstalledTool(name: string, deps = RESOLUTION_DEPS): Promise<string | null> {
  const pathEnv = deps.env.PATH ?? "";
  const onPath = await whichInPath(deps, name, pathEnv);
  if (onPath) return onPath;

  const { join } = pathsOf(deps);
  const prefix = await npmGlobalPrefix(deps, pathEnv);
  const npmFolders = prefix ? [deps.isWindows ? prefix : join(prefix, "bin")] : [];
  const fileName = deps.isWindows ? `${name}.cmd` : name;
  return firstExisting(
    deps,
    [...npmFolders, ...installFolders(deps)].map((folder) => join(folder, fileName)),
  );
}

/** A member's id is also the name of its program. */
async function isInstalled(id: CouncilAgentId, isEngineFound: boolean): Promise<boolean> {
  return (id === "oru" && isEngineFound) || (await findInstalledTool(id)) !== null;
}

export async function detectAgents(): Promise<DetectedAgent[]> {
  // First, since the search for the engine also adds the login shell's folders to PATH.
  const engine = await getOruCli();
  return Promise.all(
    COUNCIL_AGENT_IDS.map(async (id) => ({ id, found: await isInstalled(id, engine.found) })),
  );
}
