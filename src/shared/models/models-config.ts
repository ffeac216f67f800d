/*
 * Checks provider and model settings, merges edits into what was loaded, and finds the name to
 * show for a model. An edit goes through `mergeModelsConfig`, which lays edited fields over loaded
 * ones and hands the result to `normalizeModelsConfigForOru`. The merge doesn't call
 * `validateModelsConfig`, so whoever wants the errors must ask for them. Models are read through
 * `modelsOf`, which copes with odd content. No function here changes its arguments.
 */
import { t } from "@shared/i18n/translate";
import { isObject, isString } from "@shared/util/guards";

// The file belongs to the engines: fields that aren't named here pass through untouched.

export interface ModelConfig {
  id: string;
  name?: string;
  contextWindow?: number;
  maxTokens?: number;
  reasoning?: boolean;
  input?: string[];
  [field: string]: unknown;
}

export interface ProviderConfig {
  baseUrl?: string;
  api?: string;
  apiKey?: string;
  compat?: { supportsReasoningEffort?: boolean; [flag: string]: unknown };
  models?: ModelConfig[];
  [field: string]: unknown;
}

export interface ModelsConfig {
  providers: Record<string, ProviderConfig>;
  [field: string]: unknown;
}

const NUMERIC_MODEL_FIELDS = ["contextWindow", "maxTokens"] as const;
/**
 * Without a slash at the end, because `lacksReasoningEffort` cuts those off before it compares.
 */
const OLLAMA_CLOUD_URLS = ["https://ollama.com", "https://ollama.com/v1"];

/** Checks the outer shape only. */
export function isModelsConfig(value: unknown): value is ModelsConfig {
  return isObject(value) && isObject(value.providers);
}

/** A file written by hand can hold anything below `providers`. */
export function modelsOf(provider: ProviderConfig | undefined): ModelConfig[] {
  // Entries that are no objects drop out, so places in this list may differ from those in the
  // file.
  return Array.isArray(provider?.models) ? provider.models.filter(isObject) : [];
}

function providerErrors(key: string, provider: ProviderConfig): string[] {
  const errors = key.trim() ? [] : [t("errors.models.providerKeyEmpty")];
  const seen = new Set<string>();
  for (const model of modelsOf(provider)) {
    // Trimmed, so "a" and " a" count as duplicates. A model without an id is reported once and its
    // numbers stay unchecked.
    const id = isString(model.id) ? model.id.trim() : "";
    if (!id) {
      errors.push(t("errors.models.modelMissingId", { key }));
      continue;
    }
    if (seen.has(id)) errors.push(t("errors.models.duplicateModelId", { key, id }));
    seen.add(id);
    for (const field of NUMERIC_MODEL_FIELDS) {
      // `Number.isFinite` converts nothing: the text "4096" is an error, and so is null. Only
      // undefined passes as not set.
      if (model[field] !== undefined && !Number.isFinite(model[field])) {
        errors.push(t("errors.models.fieldNotFiniteNumber", { key, id, field }));
      }
    }
  }
  return errors;
}

/** The error texts; none means valid. */
export function validateModelsConfig(config: ModelsConfig): string[] {
  return Object.entries(config.providers ?? {}).flatMap(([key, provider]) => providerErrors(key, provider));
}

/** An edited field without a value clears the loaded one. */
function overlay<Fields extends Record<string, unknown>>(loaded: Fields | undefined, edited: Fields): Fields {
  // The spread copies undefined too, which is how clearing works: { name: "A", maxTokens: 5 }
  // under { name: undefined } becomes { maxTokens: 5 }. A field that is absent from the edited one
  // keeps its loaded value.
  const merged = { ...loaded, ...edited };
  for (const field of Object.keys(merged)) if (merged[field] === undefined) delete merged[field];
  return merged;
}

function mergeProvider(loaded: ProviderConfig | undefined, edited: ProviderConfig): ProviderConfig {
  // Found by the exact id, so a model with a new id takes over no loaded fields.
  const loadedModel = (id: string) => modelsOf(loaded).find((model) => model.id === id);
  const models = modelsOf(edited).map((model) => overlay(loadedModel(model.id), model));
  // `models` comes last to replace the loaded list: a model missing from the edited one is gone.
  // Other nested values, such as `compat`, are taken whole and not merged.
  return { ...overlay(loaded, edited), models };
}

/** The file to write: the edited providers and models, with the fields the editor doesn't know kept. */
export function mergeModelsConfig(loaded: ModelsConfig, edited: ModelsConfig): ModelsConfig {
  // Only edited providers remain, so leaving one out removes it. Outside `providers`, the loaded
  // fields count and edited ones are ignored.
  const providers = Object.entries(edited.providers).map(([key, provider]) => [
    key,
    mergeProvider(loaded.providers[key], provider),
  ]);
  return normalizeModelsConfigForOru({ ...loaded, providers: Object.fromEntries(providers) });
}

function lacksReasoningEffort(provider: ProviderConfig): boolean {
  return (
    isString(provider?.baseUrl) &&
    OLLAMA_CLOUD_URLS.includes(provider.baseUrl.replace(/\/+$/, "")) &&
    provider.api === "openai-completions" &&
    provider.compat?.supportsReasoningEffort !== true &&
    modelsOf(provider).some((model) => model.reasoning === true)
  );
}

/** The same object when nothing needs changing. */
export function normalizeModelsConfigForOru(config: ModelsConfig): ModelsConfig {
  // Once the flag is set, another run ends here.
  if (!Object.values(config.providers).some(lacksReasoningEffort)) return config;
  const providers = Object.entries(config.providers).map(([key, provider]) => [
    key,
    lacksReasoningEffort(provider)
      ? { ...provider, compat: { ...provider.compat, supportsReasoningEffort: true } }
      : provider,
  ]);
  return { ...config, providers: Object.fromEntries(providers) };
}

export function withImageInput(input: readonly string[] | undefined, enabled: boolean): string[] {
  // "text" is always in the result: undefined with `enabled` gives ["text", "image"], and
  // ["image"] without it gives ["text"].
  const withText = input?.includes("text") ? [...input] : ["text", ...(input ?? [])];
  if (!enabled) return withText.filter((modality) => modality !== "image");
  return withText.includes("image") ? withText : [...withText, "image"];
}

/** Several providers may have a model of one id: the name that the given one has for it goes first. */
export function modelDisplayName(
  modelId: string,
  config: ModelsConfig | null | undefined,
  provider = "",
): string {
  if (!modelId || !config) return modelId;
  // The given provider comes up twice, which does no harm as the first match wins. If it has no
  // usable name for the model, another provider's name serves, and at last the id.
  const named = [config.providers[provider], ...Object.values(config.providers)]
    .flatMap(modelsOf)
    .find(({ id, name }) => id === modelId && isString(name) && name.trim() !== "");
  return named?.name ?? modelId;
}
