import type { ShellApp } from "@main/shell/app-types";
import { availableLanguages, type I18nEnvironment, PSEUDO_LANGUAGE_ENV } from "@shared/i18n/languages";
import { resolveLanguage } from "@shared/i18n/resolve";
import { i18n } from "@shared/i18n/translate";

export function isPseudoLanguageEnabled(): boolean {
  return process.env[PSEUDO_LANGUAGE_ENV] === "1";
}

export function getI18nEnvironment(app: ShellApp): I18nEnvironment {
  return { systemLanguages: app.getPreferredLanguages(), pseudoLanguageEnabled: isPseudoLanguageEnabled() };
}

/** Switches the host's texts; listeners of `i18n` hear of it only when the language really changes. */
export function applyLanguageSetting(app: ShellApp, setting: string): void {
  const { systemLanguages, pseudoLanguageEnabled } = getI18nEnvironment(app);
  const language = resolveLanguage(setting, systemLanguages, availableLanguages(pseudoLanguageEnabled));
  // Every text is bundled, so the switch is complete when this call returns.
  if (language !== i18n.language) void i18n.changeLanguage(language);
}
