import { readFile, stat } from "node:fs/promises";
import { guardedFetch, readCappedText } from "@main/downloads/guarded-fetch";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { plainErrorMessage } from "@main/util/fs-errors";
import { t } from "@shared/i18n/translate";
import {
  MAX_THEME_FILE_BYTES,
  type ThemeEntry,
  type ThemeFile,
  validateThemeFile,
} from "@shared/themes/theme-file";
import { errorMessage } from "@shared/util/errors";
import { saveUserTheme } from "./theme-store";

/** An exported theme is meant to be passed on. */
const SHARED_FILE_MODE = 0o644;

export async function installThemeFromUrl(dir: string, url: string): Promise<ThemeEntry> {
  const response = await guardedFetch(url);
  if (!response.ok) throw new Error(t("errors.theme.downloadFailed", { status: response.status }));
  return installTheme(dir, await readCappedText(response, MAX_THEME_FILE_BYTES));
}

export async function importThemeFile(dir: string, path: string): Promise<ThemeEntry> {
  const limit = MAX_THEME_FILE_BYTES;
  if ((await stat(path)).size > limit) throw new Error(t("errors.theme.fileTooLarge", { limit }));
  // The decoder drops the byte order mark that some editors write.
  return installTheme(dir, new TextDecoder().decode(await readFile(path)));
}

export async function exportThemeFile(path: string, file: ThemeFile): Promise<void> {
  try {
    await writeFileAtomic(path, JSON.stringify(file, null, 2), { mode: SHARED_FILE_MODE });
  } catch (error) {
    console.error("Failed to write exported theme file:", error);
    throw new Error(plainErrorMessage(error) || t("errors.theme.exportWriteFailed", { path }));
  }
}

/** The parser's words alone don't tell someone who pasted the address of a web page what was expected. */
function parseThemeJson(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch (error) {
    throw new Error(`${t("errors.theme.mustBeJsonObject")} (${errorMessage(error)})`);
  }
}

async function installTheme(dir: string, json: string): Promise<ThemeEntry> {
  const file = validateThemeFile(parseThemeJson(json));
  const { id } = await saveUserTheme(dir, file);
  return { id, file };
}
