/*
 * Carries out package actions for Quon by running its command line. Plugins come in two kinds:
 * those from npm, which are compared with the registry and updated by installing them again, and
 * the rest, which go to Quon's own upgrade command. Updates therefore start by reading the npm
 * targets, and what they find there decides the path. Failures of the command come back as
 * unsuccessful results, while unexpected errors are thrown.
 */
import { runOruCli } from "@main/engine/run-oru-cli";
import { t } from "@shared/i18n/translate";
import type { OruCliResult, PackageUpdate } from "@shared/packages/types";
import type { EnginePackages } from "./engine-packages";
import { INSTALL_TIMEOUT_MS, REMOVE_TIMEOUT_MS, UPDATE_ALL_TIMEOUT_MS, UPDATE_TIMEOUT_MS } from "./limits";
import { findPackageUpdates } from "./npm-registry";
import {
  listQuonPlugins,
  type QuonNpmPlugin,
  type QuonNpmTarget,
  QuonPluginListError,
  readQuonNpmTargets,
} from "./quon-plugin-list";
import type { QuonRegistryQuery } from "./registry-query";

const QUON_MARKETPLACE_UPGRADE_ARGS = ["plugin", "upgrade"];
const QUON_MISSING_BUN_MARKER = 'Executable not found in $PATH: "bun"';

const refusal = (output: string): OruCliResult => ({ success: false, output });

function combineResults(results: OruCliResult[]): OruCliResult {
  // Blank outputs are dropped, so the joined text has no empty paragraphs.
  const outputs = results.map(({ output }) => output.trim()).filter(Boolean);
  return { success: results.every(({ success }) => success), output: outputs.join("\n\n") };
}

async function runQuonMutation(args: string[], cwd: string, timeoutMs: number): Promise<OruCliResult> {
  const result = await runOruCli(args, cwd, timeoutMs, "quon");
  // Only a failed run is searched, so a successful one whose output happens to contain the marker
  // is left alone.
  const lacksBun = !result.success && result.output.includes(QUON_MISSING_BUN_MARKER);
  return lacksBun ? refusal(t("errors.packages.missingBun")) : result;
}

async function withQuonNpmTargets(
  cwd: string,
  mutate: (targets: QuonNpmTarget[]) => Promise<OruCliResult>,
): Promise<OruCliResult> {
  try {
    // The outer await matters: without it, a rejection from mutate would bypass the catch below.
    return await mutate(await readQuonNpmTargets(cwd));
  } catch (error) {
    if (!(error instanceof QuonPluginListError)) throw error;
    return refusal(t("errors.packages.listFailed", { detail: error.detail }));
  }
}

function findOutdated(targets: QuonNpmTarget[], cwd: string): Promise<PackageUpdate[]> {
  // A plugin without a query or a known version can't be compared and is left out. The plugin's
  // name travels as the source, which is how updateAllQuonPlugins matches the answers to its
  // targets.
  const candidates = targets.flatMap(({ plugin: { name, version }, query }) =>
    query && version ? [{ source: name, query, installedVersion: version }] : [],
  );
  return findPackageUpdates(candidates, cwd);
}

/** Quon can't update an npm plugin. Installing it again would reset its features and enable it, so both are restored. */
async function updateQuonNpmPlugin(
  { name, enabled, enabledFeatures }: QuonNpmPlugin,
  query: QuonRegistryQuery,
  cwd: string,
): Promise<OruCliResult> {
  // Null adds nothing, while an empty list still gives "[]", since an empty array is truthy. That
  // keeps "default selection" apart from "no features".
  const features = enabledFeatures ? `[${enabledFeatures.join(",")}]` : "";
  // For a plugin "foo" with the prefix "npm:", the tag "latest" and the features a and b, this
  // gives "npm:foo@latest[a,b]".
  const spec = `${query.specPrefix}${query.name}@${query.tag}${features}`;
  const installed = await runQuonMutation(["install", spec], cwd, UPDATE_TIMEOUT_MS);
  // Disabling follows only a successful install of a plugin that was disabled before. If disabling
  // fails, the combined result fails too, though the new version is in place.
  if (!installed.success || enabled) return installed;
  return combineResults([
    installed,
    await runQuonMutation(["plugin", "disable", name], cwd, UPDATE_TIMEOUT_MS),
  ]);
}

function updateQuonPlugin(spec: string, cwd: string): Promise<OruCliResult> {
  return withQuonNpmTargets(cwd, async (targets) => {
    const target = targets.find(({ plugin }) => plugin.name === spec);
    // A name that is not among the npm targets is left to the upgrade command, which reports on it
    // itself.
    if (!target) return runQuonMutation([...QUON_MARKETPLACE_UPGRADE_ARGS, spec], cwd, UPDATE_TIMEOUT_MS);
    if (!target.query) return refusal(t("errors.packages.pinnedOrNotFromNpm", { spec }));
    return updateQuonNpmPlugin(target.plugin, target.query, cwd);
  });
}

function updateAllQuonPlugins(cwd: string): Promise<OruCliResult> {
  return withQuonNpmTargets(cwd, async (targets) => {
    // Worked out before anything is upgraded, from the versions that the list gave at the start.
    const outdated = new Set((await findOutdated(targets, cwd)).map(({ source }) => source));
    const results = [await runQuonMutation(QUON_MARKETPLACE_UPGRADE_ARGS, cwd, UPDATE_ALL_TIMEOUT_MS)];
    for (const { plugin, query } of targets) {
      // Installs run one after another. A failed one doesn't stop those after it, but it makes the
      // combined result unsuccessful.
      if (query && outdated.has(plugin.name)) results.push(await updateQuonNpmPlugin(plugin, query, cwd));
    }
    return combineResults(results);
  });
}

export const quonPackages: EnginePackages = {
  listInstalledPackages: listQuonPlugins,
  // It lists names alone, which are valid specs.
  isListed: async () => false,
  // A failed listing rejects here, because a list of updates has no place for the refusal that the
  // mutations return.
  checkPackageUpdates: async (cwd) => findOutdated(await readQuonNpmTargets(cwd), cwd),
  installPackage: (spec, cwd) => runQuonMutation(["install", spec], cwd, INSTALL_TIMEOUT_MS),
  removePackage: (spec, cwd) => runQuonMutation(["remove", spec], cwd, REMOVE_TIMEOUT_MS),
  updatePackage: updateQuonPlugin,
  updateAllPackages: updateAllQuonPlugins,
};
