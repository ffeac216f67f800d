import { readLocal, writeLocal } from "@renderer/util/local-storage";
import { availableLanguages, FALLBACK_LANGUAGE, type I18nEnvironment } from "@shared/i18n/languages";
import { resolveLanguage } from "@shared/i18n/resolve";
import { showLanguage } from "./texts";

const BOOT_LANGUAGE_STORAGE_KEY = "oru-desktop.boot-language";

let environment: I18nEnvironment | undefined;
let environmentRequest: Promise<I18nEnvironment> | undefined;

/** The pseudo language counts here: whether it is enabled is not known before the host answers. */
function bootLanguageFrom(stored: string | null): string {
  return availableLanguages(true).find((code) => code === stored) ?? FALLBACK_LANGUAGE;
}

function readBootLanguage(): string {
  return bootLanguageFrom(readLocal(BOOT_LANGUAGE_STORAGE_KEY));
}

export function rememberBootLanguage(code: string): void {
  writeLocal(BOOT_LANGUAGE_STORAGE_KEY, code);
}

/** Shows last run's language, so that the first frame isn't English for everyone. */
export function applyBootLanguage(): Promise<void> {
  return showLanguage(readBootLanguage());
}

/** Asks the host once per window; a failed request is forgotten. */
export function loadI18nEnvironment(): Promise<I18nEnvironment> {
  environmentRequest ??= oruDesktop.i18n.getEnvironment().then(
    (loaded) => {
      environment = loaded;
      return loaded;
    },
    (error: unknown) => {
      environmentRequest = undefined;
      throw error;
    },
  );
  return environmentRequest;
}

export function loadedI18nEnvironment(): I18nEnvironment | undefined {
  return environment;
}

export async function applyLanguageSetting(setting: string): Promise<void> {
  const { systemLanguages, pseudoLanguageEnabled } = await loadI18nEnvironment();
  const code = resolveLanguage(setting, systemLanguages, availableLanguages(pseudoLanguageEnabled));
  rememberBootLanguage(code);
  await showLanguage(code);
}
