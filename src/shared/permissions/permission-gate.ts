import { isObject } from "@shared/util/guards";

// What the host and the permission extension inside an engine agree on.

export const PERMISSION_ENV = {
  mode: "ORU_DESKTOP_PERMISSION_MODE",
  agentLabel: "ORU_DESKTOP_AGENT_LABEL",
  requireMarker: "ORU_DESKTOP_REQUIRE_PERMISSION_MARKER",
  language: "ORU_DESKTOP_LANGUAGE",
  localesDir: "ORU_DESKTOP_LOCALES_DIR",
  rulesPath: "ORU_DESKTOP_PERMISSION_RULES_PATH",
  workspaceTrusted: "ORU_DESKTOP_WORKSPACE_TRUSTED",
  /** Of a task with a checkout of its own: the project's own folder. */
  sourceFolder: "ORU_DESKTOP_SOURCE_FOLDER",
} as const;

export const AGENT_LABEL = "Sefa";

/** The extension registers this command once it guards tool calls; the host looks for it before a turn. */
export const PERMISSION_READY_COMMAND = "__oru_desktop_permissions_v1";

export function hasPermissionReadyCommand(commands: unknown): boolean {
  return (
    Array.isArray(commands) &&
    commands.some((command) => (isObject(command) ? command.name : command) === PERMISSION_READY_COMMAND)
  );
}
