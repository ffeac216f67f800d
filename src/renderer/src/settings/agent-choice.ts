import type { OruInstallation } from "@shared/engine/oru-status";
import type { AppSettings } from "@shared/settings/default-settings";

/** The drop-down's values, beside the paths of the detected installations. */
export const AUTO_CHOICE = "__auto__";
export const CUSTOM_CHOICE = "__custom__";
export const MISSING_QUON_CHOICE = "quon";

type AgentSettings = Pick<AppSettings, "oruExecutablePath" | "oruEngine">;

/** Which entry of the drop-down stands for these settings. `typing`: the user has asked for a path of their own. */
export function agentSelection(
  { oruExecutablePath, oruEngine }: AgentSettings,
  installs: OruInstallation[],
  typing: boolean,
): string {
  if (installs.some(({ path, kind }) => path === oruExecutablePath && kind === oruEngine))
    return oruExecutablePath;
  if (typing) return CUSTOM_CHOICE;
  const command = oruExecutablePath.trim().toLowerCase();
  // With an engine of the user's choice, only that one is looked for.
  if (oruEngine === "auto" && (command === "" || command === "oru")) return AUTO_CHOICE;
  return command === "quon" && !installs.some(({ kind }) => kind === "quon")
    ? MISSING_QUON_CHOICE
    : CUSTOM_CHOICE;
}

/** What choosing an entry changes. */
export function settingsForChoice(choice: string, installs: OruInstallation[]): Partial<AgentSettings> {
  if (choice === AUTO_CHOICE) return { oruExecutablePath: "oru", oruEngine: "auto" };
  if (choice === CUSTOM_CHOICE) return { oruExecutablePath: "" };
  if (choice === MISSING_QUON_CHOICE) return { oruExecutablePath: choice, oruEngine: "quon" };
  return settingsForPath(choice, installs);
}

/** The engine follows a path that is known, and stays as it is for any other. */
export function settingsForPath(path: string, installs: OruInstallation[]): Partial<AgentSettings> {
  const install = installs.find((found) => found.path === path);
  return { oruExecutablePath: path, ...(install && { oruEngine: install.kind }) };
}
