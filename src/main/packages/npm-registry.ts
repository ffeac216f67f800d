import { escapeCmdSpawn } from "@main/engine/process/cmd-escape";
import { buildOruRunEnv } from "@main/engine/process/oru-dotenv";
import { runOneShot } from "@main/engine/process/run-one-shot";
import { appLog } from "@main/log/app-log";
import { getHomeDir } from "@main/storage/app-data-paths";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { outsideAddress } from "@main/util/outside-addresses";
import type { PackageUpdate } from "@shared/packages/types";
import { isNewerVersion } from "@shared/packages/version-compare";
import { parseJson } from "@shared/util/json";
import { recordOf, stringOf } from "@shared/util/loose";
import { NPM_CONFIG_TIMEOUT_MS, REGISTRY_TIMEOUT_MS } from "./limits";
import type { RegistryQuery } from "./registry-query";

// npm refuses the command inside a monorepo's member unless workspaces are off.
const NPM_CONFIG_ARGS = ["config", "list", "--json", "--workspaces=false", "--no-update-notifier"];

type NpmConfig = Record<string, unknown>;

export interface UpdateCandidate {
  source: string;
  query: RegistryQuery;
  installedVersion: string;
}

/**
 * The user's npm configuration, as npm itself merges it. A project has a say only once it is trusted: its `.npmrc` can
 * name any server, and put any variable of the environment into the address.
 */
async function readNpmConfig(project: string): Promise<NpmConfig> {
  const shell = process.platform === "win32";
  const run = await runOneShot(escapeCmdSpawn(shell, shell ? "npm.cmd" : "npm", NPM_CONFIG_ARGS), {
    cwd: workspaceTrustStore.isTrusted(project) ? project : getHomeDir(),
    env: buildOruRunEnv(shell),
    timeoutMs: NPM_CONFIG_TIMEOUT_MS,
    shell,
  }).catch(() => null);
  const config = recordOf(parseJson(run?.stdout ?? ""));
  if (config.registry) return config;
  // The user may have a registry of their own, and the public one is not to hear of what is in that.
  if (run?.stopped) {
    appLog.warn("packages", "npm did not tell its registry in time; updates are not checked");
    return config;
  }
  // An engine may well bring its own way to install packages, on a machine without npm.
  appLog.warn("packages", "Could not ask npm for its registry; the public one is asked");
  return { ...config, registry: outsideAddress("packageRegistry") };
}

function registryVersionUrl(config: NpmConfig, { name, tag }: RegistryQuery): string | undefined {
  const [scope] = name.split("/");
  const registry = stringOf(config[`${scope}:registry`] ?? config.registry)?.replace(/\/+$/, "");
  return registry && `${registry}/${name.replace("/", "%2f")}/${encodeURIComponent(tag)}`;
}

/** Null when the registry can't say. */
async function fetchRegistryVersion(config: NpmConfig, query: RegistryQuery): Promise<string | null> {
  const url = registryVersionUrl(config, query);
  if (!url) return null;
  try {
    const response = await fetch(url, {
      headers: { accept: "application/json" },
      signal: AbortSignal.timeout(REGISTRY_TIMEOUT_MS),
    });
    const { version } = recordOf(await response.json());
    return (response.ok && stringOf(version)) || null;
  } catch {
    return null;
  }
}

/** The candidates whose tag points to a newer version, in their order. */
export async function findPackageUpdates(
  candidates: UpdateCandidate[],
  cwd: string,
): Promise<PackageUpdate[]> {
  if (candidates.length === 0) return [];
  const config = await readNpmConfig(cwd);
  const updates = candidates.map(async ({ source, query, installedVersion }) => {
    const latestVersion = await fetchRegistryVersion(config, query);
    const isOutdated = latestVersion !== null && isNewerVersion(latestVersion, installedVersion);
    return isOutdated ? [{ source, installedVersion, latestVersion }] : [];
  });
  return (await Promise.all(updates)).flat();
}
