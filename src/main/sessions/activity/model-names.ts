import { readFileSync } from "node:fs";
import { getConfiguredEngineKind } from "@main/engine/lookup/oru-cli";
import { parseModelsFile, resolveModelsFile } from "@main/engine/models-file";
import { isObject, isString } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { tryReading } from "./session-scan";

function readModelsFile(file = resolveModelsFile(getConfiguredEngineKind()).file): unknown {
  return parseModelsFile(readFileSync(file, "utf8"), /\.ya?ml$/.test(file) ? "yaml" : "json");
}

/** Model id to display name, by default from the configured engine's file. It is small, and a quit reads it too. */
export function readModelNames(modelsFile?: string): Map<string, string> {
  const config = tryReading(() => readModelsFile(modelsFile));
  const providers = Object.values(recordOf(recordOf(config).providers));
  const models = providers.flatMap((provider) => listOf(recordOf(provider).models));
  const names = new Map<string, string>();
  for (const { id, name } of models.filter(isObject)) {
    if (isString(id) && isString(name) && name) names.set(id, name);
  }
  return names;
}
