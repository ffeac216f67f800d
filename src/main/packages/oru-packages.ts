// Oru lists its packages in two settings files, and installs those from npm into a folder beside each.
import { join } from "node:path";
import { runOruCli } from "@main/engine/run-oru-cli";
import { getHomeDir } from "@main/storage/app-data-paths";
import { readJsonFile } from "@main/storage/json-file";
import type { InstalledPackage } from "@shared/packages/types";
import { isObject, isString } from "@shared/util/guards";
import { listOf, recordOf, textOf } from "@shared/util/loose";
import type { EnginePackages } from "./engine-packages";
import { INSTALL_TIMEOUT_MS, REMOVE_TIMEOUT_MS, UPDATE_ALL_TIMEOUT_MS, UPDATE_TIMEOUT_MS } from "./limits";
import { findPackageUpdates, type UpdateCandidate } from "./npm-registry";
import { NPM_SOURCE_PREFIX, oruRegistryQuery, splitNameAndVersion } from "./registry-query";

const ORU_UPDATE_ALL_ARGS = ["update", "--extensions"];
const CODE_HOST_REPOSITORY = /github\.com\/([^/]+\/[^/@]+)/;

function oruPackageScopes(cwd: string) {
  const scopeIn = (scope: InstalledPackage["scope"], folder: string) => ({
    scope,
    settingsPath: join(folder, "settings.json"),
    npmRoot: join(folder, "npm"),
  });
  return [scopeIn("global", join(getHomeDir(), ".oru", "agent")), scopeIn("project", join(cwd, ".oru"))];
}

function extractPackageName(source: string): string {
  if (source.startsWith(NPM_SOURCE_PREFIX)) return splitNameAndVersion(source).name;
  return CODE_HOST_REPOSITORY.exec(source)?.[1] ?? source.slice(source.lastIndexOf("/") + 1);
}

const extractVersion = (source: string) => /@([^/]+)$/.exec(source)?.[1] ?? null;

async function readPackagesFromSettings(path: string): Promise<InstalledPackage[]> {
  return listOf(recordOf(await readJsonFile(path)).packages).map((entry) => {
    if (!isString(entry) && !isObject(entry))
      return { name: "unknown", source: textOf(entry), type: "package", version: null, path };
    const source = isString(entry) ? entry : textOf(entry.source ?? "");
    return {
      name: extractPackageName(source),
      source,
      type: "package",
      version: extractVersion(source),
      path,
    };
  });
}

async function oruUpdateCandidates(cwd: string): Promise<UpdateCandidate[]> {
  const candidates: UpdateCandidate[] = [];
  for (const { settingsPath, npmRoot } of oruPackageScopes(cwd)) {
    for (const { source } of await readPackagesFromSettings(settingsPath)) {
      const query = oruRegistryQuery(source);
      if (!query) continue;
      const { version } = recordOf(
        await readJsonFile(join(npmRoot, "node_modules", query.name, "package.json")),
      );
      if (isString(version)) candidates.push({ source, query, installedVersion: version });
    }
  }
  return candidates;
}

async function listOruPackages(cwd: string): Promise<InstalledPackage[]> {
  const lists = oruPackageScopes(cwd).map(async ({ scope, settingsPath }) =>
    (await readPackagesFromSettings(settingsPath)).map((entry) => ({ ...entry, scope })),
  );
  return (await Promise.all(lists)).flat();
}

export const oruPackages: EnginePackages = {
  listInstalledPackages: listOruPackages,
  isListed: async (source, cwd) => (await listOruPackages(cwd)).some((entry) => entry.source === source),
  checkPackageUpdates: async (cwd) => findPackageUpdates(await oruUpdateCandidates(cwd), cwd),
  installPackage: (spec, cwd) => runOruCli(["install", spec], cwd, INSTALL_TIMEOUT_MS, "oru"),
  removePackage: (spec, cwd) => runOruCli(["remove", spec], cwd, REMOVE_TIMEOUT_MS, "oru"),
  updatePackage: (spec, cwd) => runOruCli(["update", spec], cwd, UPDATE_TIMEOUT_MS, "oru"),
  updateAllPackages: (cwd) => runOruCli(ORU_UPDATE_ALL_ARGS, cwd, UPDATE_ALL_TIMEOUT_MS, "oru"),
};
