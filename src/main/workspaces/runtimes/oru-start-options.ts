import { resolveStartCli } from "@main/engine/lookup/oru-cli";
import { engineForBoundSession } from "@main/sessions/oru-paths";
import { loadAppSettings } from "@main/settings/settings-store";
import { applyPermissionModeToStartOptions } from "@main/trust/permission-layer";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { type OruStartOptions, withoutUndefined } from "@shared/engine/start-options";
import type { AppSettings } from "@shared/settings/app-settings";

type StartDefaults = Pick<AppSettings, "defaultProvider" | "defaultModel" | "defaultThinkingLevel">;

/** Fills in the user's default provider, model and thinking level. */
export function applyStartDefaults(options: OruStartOptions, settings: StartDefaults): OruStartOptions {
  return withoutUndefined({
    ...options,
    provider: options.provider ?? settings.defaultProvider ?? undefined,
    model: options.model ?? settings.defaultModel ?? undefined,
    defaultThinkingLevel: settings.defaultThinkingLevel ?? undefined,
  });
}

export function applyResumePreference(
  options: OruStartOptions,
  settings: Pick<AppSettings, "resumeLastSession">,
): OruStartOptions {
  const { continueSession, sessionPath, forkSessionPath, noSession } = options;
  const isDecided = continueSession !== undefined || sessionPath || forkSessionPath || noSession;
  return settings.resumeLastSession && !isDecided ? { ...options, continueSession: true } : options;
}

/** The engine that will really run: the session's own when it is installed, else the configured one. */
async function engineForStartOptions(options: OruStartOptions): Promise<AgentEngineKind> {
  const owner = options.engine ?? engineForBoundSession(options) ?? undefined;
  return (await resolveStartCli({ engine: owner })).kind;
}

/**
 * The last step before an engine starts, taken once by the runtime launcher (never by the channels) on options
 * that already name the tab's folder and session file. The permission switches differ between the engines, so
 * it first settles the engine that will really run, and only then applies the current mode and trust.
 */
export async function finalizeStartOptions(options: OruStartOptions): Promise<OruStartOptions> {
  const engine = await engineForStartOptions(options);
  return applyPermissionModeToStartOptions({ ...withoutUndefined(options), engine }, await loadAppSettings());
}
