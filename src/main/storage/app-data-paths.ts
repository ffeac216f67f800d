import { existsSync, readdirSync } from "node:fs";
import { join, resolve } from "node:path";

const GUI_DATA_ENV_VAR = "ORU_DESKTOP_USER_DATA_DIR";

const CANONICAL_GUI_DATA_DIR_NAME = "morlex-oru";
const PRE_BRANDING_GUI_DATA_DIR_NAME = "oru-desktop";
const LEGACY_GUI_DATA_DIR_NAME = ".oru-desktop-gui";
const LEGACY_APP_DATA_DIR_NAMES = ["ORU Desktop", "oru-desktop-gui"];

/** Users put this file into the pre-branding folder by hand, so it alone does not make that folder a profile. */
const LAUNCHER_CREDENTIALS_FILE = "launcher-credentials.json";

export interface GuiDataOptions {
  homeDir?: string;
  appDataDir?: string;
  userDataDir?: string;
}

export function getHomeDir({ homeDir }: GuiDataOptions = {}): string {
  return homeDir ?? process.env.HOME ?? process.env.USERPROFILE ?? "";
}

/** Start-up sets the variable before anybody asks; the last fallback serves code that runs without it. */
export function getGuiDataDir(options: GuiDataOptions = {}): string {
  return (
    options.userDataDir ||
    process.env[GUI_DATA_ENV_VAR] ||
    join(getHomeDir(options), LEGACY_GUI_DATA_DIR_NAME)
  );
}

export function getGuiDataPath(fileName: string, options?: GuiDataOptions): string {
  return join(getGuiDataDir(options), fileName);
}

/** Child processes inherit the choice. */
export function configureGuiDataDir(dir: string): void {
  process.env[GUI_DATA_ENV_VAR] = dir;
}

export function getExternalGuiDataDir(env: NodeJS.ProcessEnv = process.env): string | undefined {
  const dir = env[GUI_DATA_ENV_VAR];
  return dir ? resolve(dir) : undefined;
}

function getCanonicalUserDataDir(appDataDir: string): string {
  return join(appDataDir, CANONICAL_GUI_DATA_DIR_NAME);
}

/** An older profile is adopted whole and in place, so that the absolute paths stored in it stay valid. */
export function resolveDefaultGuiDataDir(appDataDir: string): string {
  const canonical = getCanonicalUserDataDir(appDataDir);
  if (existsSync(canonical)) return canonical;
  const older = join(appDataDir, PRE_BRANDING_GUI_DATA_DIR_NAME);
  return listFolderSync(older).some((name) => name !== LAUNCHER_CREDENTIALS_FILE) ? older : canonical;
}

export function getLegacyGuiDataDirs(options: GuiDataOptions = {}): string[] {
  const { appDataDir } = options;
  return [
    join(getHomeDir(options), LEGACY_GUI_DATA_DIR_NAME),
    ...(appDataDir ? LEGACY_APP_DATA_DIR_NAMES.map((name) => join(appDataDir, name)) : []),
  ];
}

/** The names in a folder; none when it is missing. */
export function listFolderSync(dir: string): string[] {
  return existsSync(dir) ? readdirSync(dir) : [];
}
