import { tEnglish } from "@shared/i18n/translate";
import type { ModelsConfig } from "@shared/models/models-config";
import type { ModelsReadFailure } from "@shared/models/models-file";
import type { DiagnosticsProvider } from "@shared/system/diagnostics-report";
import { isString } from "@shared/util/guards";

type KeyClass = Pick<DiagnosticsProvider, "keyState" | "envVar">;

/** Tells what kind of key a provider has, without copying it and without running its command. */
function classifyProviderKey(apiKey: unknown, env: NodeJS.ProcessEnv): KeyClass {
  if (!isString(apiKey) || !apiKey.trim()) return { keyState: "none" };
  if (apiKey.startsWith("!")) return { keyState: "shell" };
  if (!apiKey.startsWith("$")) return { keyState: "literal" };
  const envVar = apiKey.slice(1);
  return { keyState: env[envVar] ? "env-set" : "env-missing", envVar };
}

export function summarizeProviders(
  { providers }: ModelsConfig,
  env: NodeJS.ProcessEnv,
): DiagnosticsProvider[] {
  // A file written by hand can hold anything below `providers`.
  return Object.entries(providers).map(([name, provider]) => ({
    name,
    modelCount: Array.isArray(provider?.models) ? provider.models.length : 0,
    ...classifyProviderKey(provider?.apiKey, env),
  }));
}

/** Never with the parser's detail, which can quote the file around the error, keys included. */
export function reportModelsReadFailure(file: string, failure: ModelsReadFailure): string {
  switch (failure.kind) {
    case "invalid-syntax":
      return failure.format === "json"
        ? tEnglish("models.readFailure.invalidJsonNoDetail", { file })
        : tEnglish("models.readFailure.invalidYamlNoDetail", { file });
    case "missing-providers":
      return tEnglish("models.readFailure.missingProviders", { file });
    case "unreadable":
      return tEnglish("models.readFailure.unreadable", { file, detail: failure.detail });
  }
}
