import {
  type ModelConfig,
  type ModelsConfig,
  modelsOf,
  type ProviderConfig,
} from "@shared/models/models-config";
import { isObject, isString } from "@shared/util/guards";

export const API_OPTIONS = [
  "openai-completions",
  "openai-responses",
  "anthropic-messages",
  "google-generative-ai",
] as const;

const TEXT_FIELDS = ["baseUrl", "api", "apiKey"] as const;

/** A text is absent where the file holds something else, which then stays as it is until the user types there. */
export interface ProviderRow extends Pick<ProviderConfig, (typeof TEXT_FIELDS)[number] | "compat"> {
  key: string;
  models: ModelConfig[];
  /** As the file holds it: what isn't edited here goes along to another key. */
  loaded?: ProviderConfig;
}

export const NEW_PROVIDER: ProviderRow = {
  key: "",
  baseUrl: "",
  api: API_OPTIONS[0],
  apiKey: "",
  models: [],
};

/** Without values, so that it takes none from a removed model of the same id. */
export const NEW_MODEL: ModelConfig = {
  id: "",
  name: undefined,
  contextWindow: undefined,
  maxTokens: undefined,
  reasoning: undefined,
  input: undefined,
};

export function configToRows(config: ModelsConfig | null): ProviderRow[] {
  return Object.entries(config?.providers ?? {}).map(([key, provider]) => {
    const row: ProviderRow = { key, models: modelsOf(provider), loaded: provider };
    // A file written by hand can hold anything here, even nothing.
    if (isObject(provider?.compat)) row.compat = provider.compat;
    for (const field of TEXT_FIELDS) {
      const value = provider?.[field] ?? "";
      if (isString(value)) row[field] = value;
    }
    return row;
  });
}

const withoutValues = (held: ProviderConfig | ModelConfig | undefined): ProviderConfig =>
  Object.fromEntries(Object.keys(held ?? {}).map((field) => [field, undefined]));

/** `config` is what the rows were made of. */
export function rowsToConfig(rows: ProviderRow[], config: ModelsConfig | null): ModelsConfig {
  const providers = rows.map(({ key, models, loaded, ...fields }) => {
    // Present without a value: left out, the merge would bring back a text that the user has deleted, and what belongs to
    // the provider that had this key before, or to the model that had this id.
    const before = config?.providers[key.trim()];
    const modelBefore = (id: string) => modelsOf(before).find((model) => model.id === id);
    const provider: ProviderConfig = {
      ...withoutValues(before),
      ...loaded,
      ...fields,
      models: models.map((model) => ({ ...withoutValues(modelBefore(model.id)), ...model })),
    };
    for (const field of TEXT_FIELDS) if (provider[field] === "") provider[field] = undefined;
    return [key.trim(), provider];
  });
  return { providers: Object.fromEntries(providers) };
}

/** What a map of providers could no longer show. */
export function providerKeyProblems(rows: ProviderRow[]): ("emptyKey" | "duplicateKeys")[] {
  const keys = new Set(rows.map(({ key }) => key.trim()));
  return [
    ...(keys.has("") ? (["emptyKey"] as const) : []),
    ...(keys.size < rows.length ? (["duplicateKeys"] as const) : []),
  ];
}
