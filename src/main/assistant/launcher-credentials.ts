/*
 * Works out which keys the assistant needs and gathers them into a copy of the environment,
 * together with a report of where each came from. The settings and the engine's models file first
 * decide whether the model's key is tied to a variable. Then each name is tried in the environment
 * and the Keychain, and whatever is still wanting is asked of the encrypted file in a single call.
 */
import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { parseModelsFile, resolveModelsFile } from "@main/engine/models-file";
import { getHomeDir } from "@main/storage/app-data-paths";
import { TYPESAFE_API_KEY_ENV } from "@shared/packages/typesafe";
import type { AppSettings } from "@shared/settings/default-settings";
import { recordOf, stringOf } from "@shared/util/loose";
import { type CredentialSnapshot, ENV_NAME, readKeychain, readSopsCredentials } from "./credential-sources";

export type CredentialSettings = Pick<AppSettings, "oruEngine" | "defaultProvider" | "defaultModel">;

/** Where the key of the model's provider has to come from. */
type ModelCredentialRequirement =
  | { status: "environment"; name: string }
  /** The engine signs in by itself. */
  | { status: "engine-managed" }
  | { status: "config-unreadable" };

type CredentialSource = "environment" | "keychain" | "sops" | "unavailable" | "missing";

/** Tells where each key was found, and never a key. */
export interface LauncherCredentialReport {
  /**
   * Also true when no variable is required, so it does not prove that the engine can sign in.
   */
  ready: boolean;
  modelCredential: ModelCredentialRequirement["status"];
  /** The variable that has to hold the provider's key. */
  requiredEnv?: string;
  sources: Record<string, CredentialSource>;
  snapshot: CredentialSnapshot["status"];
}

interface LauncherCredentials {
  env: NodeJS.ProcessEnv;
  report: LauncherCredentialReport;
}

export const isAvailable = (source: CredentialSource | undefined): boolean =>
  source === "environment" || source === "keychain" || source === "sops";

export async function modelCredential(
  { oruEngine, defaultProvider }: CredentialSettings,
  homeDir: string,
): Promise<ModelCredentialRequirement> {
  // Without a provider, or with the engine on auto, the models file is not read at all.
  if (!defaultProvider || oruEngine === "auto") return { status: "engine-managed" };
  const usual: ModelCredentialRequirement =
    defaultProvider === "deepseek"
      ? { status: "environment", name: "DEEPSEEK_API_KEY" }
      : { status: "engine-managed" };
  const { file } = resolveModelsFile(oruEngine, homeDir);
  if (!existsSync(file)) return usual;
  try {
    const config = recordOf(parseModelsFile(await readFile(file, "utf8"), "yaml"));
    const apiKey = stringOf(recordOf(recordOf(config.providers)[defaultProvider]).apiKey);
    if (!apiKey?.trim()) return usual;
    // Both $MY_KEY and MY_KEY name the variable MY_KEY. A value such as my-key fails the pattern
    // and leaves the key to the engine.
    const name = apiKey.replace(/^\$/, "");
    return ENV_NAME.test(name) ? { status: "environment", name } : { status: "engine-managed" };
  } catch {
    // Kept apart from a file without an entry for the provider, since this status makes ready
    // false.
    return { status: "config-unreadable" };
  }
}

/** Looks for every key in the environment, then in the Keychain, then in the encrypted file. */
export async function resolveLauncherCredentials({
  settings,
  env: given = process.env,
  homeDir = getHomeDir(),
  platform = process.platform,
  lookup = readKeychain,
  snapshotLookup = readSopsCredentials,
}: {
  settings: CredentialSettings;
  env?: NodeJS.ProcessEnv;
  homeDir?: string;
  platform?: NodeJS.Platform;
  lookup?: (name: string) => ReturnType<typeof readKeychain>;
  snapshotLookup?: typeof readSopsCredentials;
}): Promise<LauncherCredentials> {
  // A copy, because adopt writes keys into it while the caller's environment has to stay as it
  // was.
  const env = { ...given };
  const requirement = await modelCredential(settings, homeDir);
  const requiredEnv = requirement.status === "environment" ? requirement.name : undefined;
  // A Set, so that a required variable which is already listed, such as OPENAI_API_KEY, is not
  // looked up twice.
  const names = new Set([TYPESAFE_API_KEY_ENV, "OPENAI_API_KEY", ...(requiredEnv ? [requiredEnv] : [])]);
  const sources: Record<string, CredentialSource> = {};

  const adopt = (name: string, value: string | undefined, source: CredentialSource) => {
    // A blank value changes nothing: the source stays missing or unavailable, as the earlier
    // lookup left it.
    if (!value?.trim()) return;
    env[name] = value.trim();
    sources[name] = source;
  };

  // One after the other, since each may put a question of the system on the screen.
  for (const name of names) {
    sources[name] = env[name]?.trim() ? "environment" : "missing";
    // The Keychain exists on macOS only; elsewhere the name stays missing until the encrypted file
    // is tried.
    if (sources[name] === "environment" || platform !== "darwin") continue;
    const found = await lookup(name);
    if (found.status === "available") adopt(name, found.value, "keychain");
    else sources[name] = found.status;
  }

  // Names whose Keychain lookup failed are passed on as well as those it did not hold. If none is
  // left, the encrypted file is not touched.
  const wanted = [...names].filter((name) => !isAvailable(sources[name]));
  const snapshot: CredentialSnapshot =
    wanted.length > 0
      ? await snapshotLookup({ homeDir, names: wanted })
      : { status: "not-needed", values: {} };
  for (const name of wanted) adopt(name, snapshot.values[name], "sops");

  // Only the required variable counts for ready: with DEEPSEEK_API_KEY required and found by SOPS
  // it is true, even if OPENAI_API_KEY is missing.
  return {
    env,
    report: {
      ready:
        requirement.status !== "config-unreadable" &&
        (requiredEnv === undefined || isAvailable(sources[requiredEnv])),
      modelCredential: requirement.status,
      requiredEnv,
      sources,
      snapshot: snapshot.status,
    },
  };
}
