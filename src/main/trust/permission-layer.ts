/*
 * Adds the permission mode to an engine's start options, both as command-line arguments and as
 * environment variables. `applyPermissionModeToStartOptions` looks up whether the working folder
 * is trusted and puts that into one `Grant` with the engine and the mode. `permissionArgs` and
 * `permissionEnv` both work from this grant, so they can't disagree. The options passed in are
 * copied, not changed.
 */
import { existsSync } from "node:fs";
import { typeSafeKeyEnv, typeSafeKeyStore } from "@main/engine/typesafe-key-store";
import { resourcePath } from "@main/util/installation";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { OruStartOptions } from "@shared/engine/start-options";
import { i18n } from "@shared/i18n/translate";
import { AGENT_LABEL, PERMISSION_ENV } from "@shared/permissions/permission-gate";
import type { PermissionMode } from "@shared/permissions/permission-mode";
import { getGlobalPermissionRulesPath } from "./rules-paths";
import { workspaceTrustStore } from "./workspace-trust";

const PERMISSIONS_EXTENSION_PATH = resourcePath("oru-desktop-permissions.js");
const LOCALES_DIR = resourcePath("locales");

/**
 * The engines name their tools differently, so each needs a list of its own.
 */
const READ_ONLY_TOOLS: Record<AgentEngineKind, string> = { oru: "read,grep,find,ls", quon: "read,grep,glob" };
/**
 * These take their value from the next argument, while `TOOL_SWITCH` matches those that are
 * complete in one.
 */
const TOOL_LIST_FLAGS = ["--tools", "-t"];
const TOOL_SWITCH = /^(--tools=|-t=|(--no-tools|-nt|--no-builtin-tools|-nbt)$)/;

interface Grant {
  engine: AgentEngineKind;
  mode: PermissionMode;
  trusted: boolean;
  sourceFolder?: string;
}

function removeToolArgs(args: readonly string[]): string[] {
  const kept: string[] = [];
  // The loop and the `next()` below share this iterator, which is how a flag's value is skipped
  // along with it: `--tools read,bash -p` leaves `-p`. A flag at the very end has nothing to skip,
  // which does no harm.
  const remaining = args.values();
  for (const arg of remaining) {
    if (TOOL_LIST_FLAGS.includes(arg)) remaining.next();
    else if (!TOOL_SWITCH.test(arg)) kept.push(arg);
  }
  return kept;
}

function toolsForPermissionMode(mode: PermissionMode, engine: AgentEngineKind): string | null {
  // Null means that the mode sets no list, and the given tool arguments stay.
  return mode === "plan-readonly" ? READ_ONLY_TOOLS[engine] : null;
}

function permissionArgs(given: readonly string[], { engine, mode, trusted }: Grant): string[] {
  const tools = toolsForPermissionMode(mode, engine);
  // Earlier tool switches go first, so that the read-only list is the only one left. Both branches
  // make a new array, as the lines below push to it.
  const args = tools ? [...removeToolArgs(given), "--tools", tools] : [...given];
  if (engine === "oru" && tools && !args.includes("--exclude-tools")) args.push("--exclude-tools", "mcp__*");
  // Quon would run the extensions it finds in the project, which nobody has reviewed.
  if (engine === "quon" && !trusted && !args.includes("--no-extensions")) args.push("--no-extensions");
  if (existsSync(PERMISSIONS_EXTENSION_PATH)) args.push("-e", PERMISSIONS_EXTENSION_PATH);
  return args;
}

function permissionEnv({ mode, trusted, sourceFolder }: Grant): Record<string, string> {
  // Spreading `false`, `undefined` or an empty string adds nothing, so the conditional variables
  // are then absent from this record rather than empty.
  return {
    [PERMISSION_ENV.mode]: mode,
    [PERMISSION_ENV.agentLabel]: AGENT_LABEL,
    ...(mode !== "trusted" && { [PERMISSION_ENV.requireMarker]: "1" }),
    [PERMISSION_ENV.language]: i18n.language,
    [PERMISSION_ENV.localesDir]: LOCALES_DIR,
    [PERMISSION_ENV.rulesPath]: getGlobalPermissionRulesPath(),
    [PERMISSION_ENV.workspaceTrusted]: trusted ? "1" : "0",
    ...(sourceFolder && { [PERMISSION_ENV.sourceFolder]: sourceFolder }),
    ...typeSafeKeyEnv(typeSafeKeyStore.getSavedKey(), process.env),
  };
}

/** `engine` must be the one that will really run: each takes switches of its own. */
export function applyPermissionModeToStartOptions(
  options: OruStartOptions & { engine: AgentEngineKind },
  settings: { permissionMode: PermissionMode },
  sourceFolder?: string,
): OruStartOptions {
  const { cwd, engine, args = [], env } = options;
  // Without a working folder there is nothing to look up, and the start counts as untrusted.
  const trusted = cwd !== undefined && workspaceTrustStore.isTrusted(cwd);
  const grant = { engine, mode: settings.permissionMode, trusted, sourceFolder };
  // The permission variables are spread last, so they win over variables of the same name in the
  // given `env`.
  return { ...options, args: permissionArgs(args, grant), env: { ...env, ...permissionEnv(grant) } };
}
