/*
 * Builds the entries of the language picker: the system choice first, then the available languages
 * sorted by label. A label joins a language's own name, read from the bundled locale files, with
 * its name in the interface language, and falls back to the own name or the bare code.
 */
import {
  availableLanguages,
  FALLBACK_LANGUAGE,
  type I18nEnvironment,
  PSEUDO_LANGUAGE,
  SYSTEM_LANGUAGE,
} from "@shared/i18n/languages";
import { pseudoLocalize } from "@shared/i18n/pseudo";
import { resolveLanguage } from "@shared/i18n/resolve";
import { i18n, t } from "@shared/i18n/translate";

interface LanguageOption {
  value: string;
  label: string;
}

/** The picker names every language, also those whose texts are not loaded. */
const OWN_NAMES = import.meta.glob<string>("@shared/i18n/locales/*/language.json", {
  eager: true,
  import: "nativeName",
});

function languageNativeName(code: string): string {
  // Recurses once at most, as long as the fallback language isn't the pseudo language itself.
  if (code === PSEUDO_LANGUAGE) return pseudoLocalize(languageNativeName(FALLBACK_LANGUAGE));
  // The slashes on both sides make the whole folder name match, so "pt" doesn't find "pt-BR".
  return Object.entries(OWN_NAMES).find(([path]) => path.includes(`/${code}/language`))?.[1] ?? code;
}

function languageNameInInterface(code: string): string | undefined {
  try {
    // With fallback "none" an unknown code gives undefined instead of itself; a malformed one
    // throws.
    return new Intl.DisplayNames([i18n.language], { type: "language", fallback: "none" }).of(code);
  } catch {
    return undefined;
  }
}

function languageOptionLabel(code: string): string {
  const nativeName = languageNativeName(code);
  const name = languageNameInInterface(code);
  return !name || name === nativeName ? nativeName : t("settings.language.optionLabel", { nativeName, name });
}

export function languagePickerOptions({
  systemLanguages,
  pseudoLanguageEnabled,
}: I18nEnvironment): LanguageOption[] {
  const available = availableLanguages(pseudoLanguageEnabled);
  const language = languageNativeName(resolveLanguage(SYSTEM_LANGUAGE, systemLanguages, available));
  const languages = available
    .map((value) => ({ value, label: languageOptionLabel(value) }))
    .sort((a, b) => a.label.localeCompare(b.label, i18n.language));
  return [{ value: SYSTEM_LANGUAGE, label: t("settings.language.system", { language }) }, ...languages];
}
