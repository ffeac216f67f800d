/*
 * Finds, reads and writes the models configuration of an engine, which lies in the engine's own
 * folder under the user's home. The file name found there decides between JSON and YAML for both
 * directions. Reading returns a configuration or a described failure together with the file's
 * location, while writing lets its errors reach the caller.
 */
import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { getHomeDir } from "@main/storage/app-data-paths";
import { writeFileAtomic } from "@main/storage/atomic-write";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { t } from "@shared/i18n/translate";
import { isModelsConfig, type ModelsConfig } from "@shared/models/models-config";
import type { ModelsFileFormat, ModelsReadFailure, ModelsReadResult } from "@shared/models/models-file";
import { errorCode, errorMessage } from "@shared/util/errors";
import { isObject } from "@shared/util/guards";
import { parse as parseYaml, stringify as stringifyYaml } from "yaml";

interface ModelsFileLocation {
  dir: string;
  file: string;
  name: string;
  format: ModelsFileFormat;
}

/** In order of preference; the first is also the one to create. */
const BASENAMES = { oru: ["models.json"], quon: ["models.yml", "models.yaml", "models.json"] } as const;

export function resolveModelsFile(engine: AgentEngineKind, homeDir = getHomeDir()): ModelsFileLocation {
  const dir = join(homeDir, `.${engine}`, "agent");
  const names = BASENAMES[engine];
  // The file is looked up anew at each call. For quon, models.yaml wins over a models.json beside
  // it, and with none of the names present the answer is models.yml.
  const name = names.find((candidate) => existsSync(join(dir, candidate))) ?? names[0];
  return { dir, file: join(dir, name), name, format: name.endsWith(".json") ? "json" : "yaml" };
}

/** Throws the parser's error. */
export function parseModelsFile(raw: string, format: ModelsFileFormat): unknown {
  if (format === "json") return JSON.parse(raw);
  // Its warnings would print lines of the file, which holds keys.
  const parsed: unknown = parseYaml(raw, { logLevel: "error" }) ?? { providers: {} };
  // A bare "providers:" line parses to null and is read as an empty set. A missing key isn't
  // filled in, so the caller's check still sees that it is absent.
  return isObject(parsed) && parsed.providers === null ? { ...parsed, providers: {} } : parsed;
}

function serializeModelsFile(config: ModelsConfig, format: ModelsFileFormat): string {
  return format === "json" ? `${JSON.stringify(config, null, 2)}\n` : stringifyYaml(config);
}

function describeModelsReadFailure(file: string, failure: ModelsReadFailure): string {
  if (failure.kind === "missing-providers") return t("models.readFailure.missingProviders", { file });
  const values = { file, detail: failure.detail };
  if (failure.kind === "unreadable") return t("models.readFailure.unreadable", values);
  return t(
    failure.format === "json" ? "models.readFailure.invalidJson" : "models.readFailure.invalidYaml",
    values,
  );
}

/** Never fails: a missing file is an empty configuration, every other problem a failure in the reply. */
export async function readModelsConfigFile(engine: AgentEngineKind): Promise<ModelsReadResult> {
  const { file, name, format } = resolveModelsFile(engine);
  const location = { engine, file, name };
  let raw = "";
  // The raw text is read when a failure is built: it is empty if the file couldn't be read, and
  // the full content if parsing or the check failed.
  const failed = (failure: ModelsReadFailure) => ({
    error: describeModelsReadFailure(name, failure),
    failure,
    raw,
    location,
  });

  try {
    raw = await readFile(file, "utf8");
  } catch (error) {
    // Only a missing file counts as empty. A refused access must stay a failure, or an existing
    // configuration would look like none.
    if (errorCode(error) === "ENOENT") return { config: { providers: {} }, location };
    return failed({ kind: "unreadable", detail: errorMessage(error) });
  }
  try {
    const config = parseModelsFile(raw, format);
    return isModelsConfig(config) ? { config, location } : failed({ kind: "missing-providers" });
  } catch (error) {
    return failed({ kind: "invalid-syntax", format, detail: errorMessage(error) });
  }
}

/**
 * The format follows the file that exists, so a quon setup with only models.json stays JSON. The
 * text is made anew from the config, and nothing of the old layout is carried over.
 */
export async function writeModelsConfigFile(engine: AgentEngineKind, config: ModelsConfig): Promise<void> {
  const { file, format } = resolveModelsFile(engine);
  await writeFileAtomic(file, serializeModelsFile(config, format), { isUsersOwn: true });
}
