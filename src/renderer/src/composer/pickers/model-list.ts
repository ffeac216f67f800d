import { readLocal, writeLocal } from "@renderer/util/local-storage";
import type { EngineModel } from "@shared/engine/rpc";
import { parseJson } from "@shared/util/json";
import { recordOf, stringOf } from "@shared/util/loose";
import { matchesTokens } from "@shared/util/token-search";

export const MODEL_RECENCY_STORAGE_KEY = "oru-desktop.model-recency";

/** When each model was last chosen, by `modelRecencyKey`. */
type ModelRecency = Record<string, number>;

export const modelRecencyKey = ({ provider, id }: EngineModel) => `${provider}/${id}`;

/** The engine passes on whatever the user's models file has for a name. */
export const modelName = ({ name, id }: EngineModel) => stringOf(name) || id;

export function isSameModel(a: EngineModel, b: EngineModel | null | undefined): boolean {
  return a.provider === b?.provider && a.id === b.id;
}

export function readModelRecency(): ModelRecency {
  const stored = Object.entries(recordOf(parseJson(readLocal(MODEL_RECENCY_STORAGE_KEY) ?? "{}")));
  return Object.fromEntries(stored.flatMap(([key, time]) => (typeof time === "number" ? [[key, time]] : [])));
}

export function recordModelUse(model: EngineModel, now: number): ModelRecency {
  const recency = { ...readModelRecency(), [modelRecencyKey(model)]: now };
  writeLocal(MODEL_RECENCY_STORAGE_KEY, JSON.stringify(recency));
  return recency;
}

/** Models that were never chosen keep the engine's order. */
export function sortModelsByRecency(models: readonly EngineModel[], recency: ModelRecency): EngineModel[] {
  const lastChosen = (model: EngineModel) => recency[modelRecencyKey(model)] ?? Number.MIN_SAFE_INTEGER;
  return models.toSorted((a, b) => lastChosen(b) - lastChosen(a));
}

export function filterModels(models: readonly EngineModel[], query: string): EngineModel[] {
  const words = query.replaceAll("/", " ");
  return models.filter(({ name, id, provider }) => matchesTokens(words, [stringOf(name), id, provider]));
}
