/*
 * Builds the settings file's path by way of `getGuiDataPath`.
 */
import { getGuiDataPath } from "@main/storage/app-data-paths";

const SETTINGS_FILE_NAME = "settings.json";

export function getSettingsPath(): string {
  return getGuiDataPath(SETTINGS_FILE_NAME);
}
