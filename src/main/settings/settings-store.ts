/*
 * Loads and saves the app settings as one JSON file. Loading normalizes what is stored, or falls
 * back to the defaults if the file yields no object. Saving checks shortcuts first, then reads,
 * merges and writes as one queued step.
 */
import { isPseudoLanguageEnabled } from "@main/i18n/language";
import { appLog } from "@main/log/app-log";
import { getHomeDir } from "@main/storage/app-data-paths";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { availableLanguages } from "@shared/i18n/languages";
import { type AppSettings, DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { normalizeStoredSettings } from "@shared/settings/normalize-settings";
import { shortcutProblem } from "@shared/shortcuts/keyboard-shortcuts";
import { isObject } from "@shared/util/guards";
import { createSerialQueue } from "@shared/util/serial-queue";
import { getSettingsPath } from "./settings-path";

/** Each save reads the file only after the one before has written it, so that none loses another's keys. */
const enqueueSave = createSerialQueue();

interface ActiveWorkspaceSource {
  getActiveWorkspace(): { path: string } | null | undefined;
}

/** Never fails and never writes. */
export async function loadAppSettings(workspaces?: ActiveWorkspaceSource): Promise<AppSettings> {
  const stored = await readJsonFile(getSettingsPath());
  if (isObject(stored)) return normalizeStoredSettings(stored, availableLanguages(isPseudoLanguageEnabled()));
  // The `||` chain passes over empty strings as well as missing values.
  return {
    ...DEFAULT_SETTINGS,
    defaultCwd: workspaces?.getActiveWorkspace()?.path || getHomeDir() || process.cwd(),
  };
}

/** Lays the change over the file. Each key it has replaces the stored one whole. */
export async function saveAppSettings(change: Partial<AppSettings>): Promise<void> {
  // Runs before anything is queued, so a bad change never touches the file. A `shortcuts` key that
  // is present but undefined is refused too.
  if ("shortcuts" in change) assertValidShortcuts(change.shortcuts);
  const path = getSettingsPath();
  await enqueueSave(async () => {
    try {
      const stored = await readJsonFile(path);
      // Later spreads win: the change over the stored keys, those over the defaults. If `stored`
      // is no object, the spread of false adds nothing.
      await writeJsonFile(path, { ...DEFAULT_SETTINGS, ...(isObject(stored) && stored), ...change });
    } catch (error) {
      appLog.error("settings", "Failed to save settings.json", error);
      // Logged here, but thrown on so that the caller learns of the failure.
      throw error;
    }
  });
}

function assertValidShortcuts(shortcuts: unknown): void {
  if (!isObject(shortcuts)) throw new Error("Invalid keyboard shortcuts");
  // The verdict depends on the platform the app runs on.
  const problem = shortcutProblem(shortcuts, process.platform);
  if (problem) throw new Error(`Invalid keyboard shortcut: ${problem.action} (${problem.kind})`);
}
