// Quon tells its plugins only through its list command; its store's manifest tells how each was installed.
import { join } from "node:path";
import { runOruCli } from "@main/engine/run-oru-cli";
import { getHomeDir } from "@main/storage/app-data-paths";
import { readJsonFile } from "@main/storage/json-file";
import type { InstalledPackage } from "@shared/packages/types";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { listOf, recordOf, stringOf } from "@shared/util/loose";
import { LIST_TIMEOUT_MS } from "./limits";
import { type QuonRegistryQuery, quonRegistryQuery } from "./registry-query";

const QUON_PLUGIN_LIST_ARGS = ["plugin", "list", "--json"];

export interface QuonNpmPlugin {
  name: string;
  version: string | null;
  enabled: boolean;
  /** Null for the plugin's default selection. */
  enabledFeatures: string[] | null;
}

export interface QuonNpmTarget {
  plugin: QuonNpmPlugin;
  /** Null when it is pinned or not from npm. */
  query: QuonRegistryQuery | null;
}

export class QuonPluginListError extends Error {
  readonly detail: string;

  constructor(detail: string) {
    super(`quon plugin list failed: ${detail}`);
    this.detail = detail;
  }
}

const quonPluginsDir = () => join(getHomeDir(), ".quon", "plugins");

/** Warnings may stand before and after the object. */
function parseListJson(output: string): Record<string, unknown> {
  return recordOf(
    parseJson(output) ?? parseJson(output.slice(output.indexOf("{"), output.lastIndexOf("}") + 1)),
  );
}

async function runPluginList(cwd: string): Promise<Record<string, unknown>> {
  const { success, output } = await runOruCli(QUON_PLUGIN_LIST_ARGS, cwd, LIST_TIMEOUT_MS, "quon");
  if (!success) throw new QuonPluginListError(output.trim());
  return parseListJson(output);
}

function quonPluginEntry(row: Record<string, unknown>): InstalledPackage[] {
  const name = stringOf(row.name) || stringOf(row.id);
  if (!name) return [];
  const version = stringOf(row.version) || null;
  return [{ name, source: name, type: "package", version, path: stringOf(row.path) || quonPluginsDir() }];
}

/** Those from npm and those from marketplaces; none when the list fails. */
export async function listQuonPlugins(cwd: string): Promise<InstalledPackage[]> {
  const list = await runPluginList(cwd).catch(() => ({}));
  return Object.values(list).flatMap(listOf).filter(isObject).flatMap(quonPluginEntry);
}

function quonNpmPlugin({
  name,
  version,
  enabled,
  enabledFeatures,
}: Record<string, unknown>): QuonNpmPlugin[] {
  if (!isString(name) || !name) return [];
  return [
    {
      name,
      version: stringOf(version) || null,
      enabled: enabled !== false,
      enabledFeatures: Array.isArray(enabledFeatures) ? enabledFeatures.filter(isString) : null,
    },
  ];
}

/** Fails when the list does: read as empty, it would make every npm plugin pass for a marketplace's. */
export async function readQuonNpmTargets(cwd: string): Promise<QuonNpmTarget[]> {
  const plugins = listOf((await runPluginList(cwd)).npm)
    .filter(isObject)
    .flatMap(quonNpmPlugin);
  const { dependencies } = recordOf(await readJsonFile(join(quonPluginsDir(), "package.json")));
  return plugins.map((plugin) => {
    const spec = recordOf(dependencies)[plugin.name];
    return { plugin, query: isString(spec) ? quonRegistryQuery(plugin.name, spec) : null };
  });
}
