export const NAMESPACE = "translation";
export const FALLBACK_LANGUAGE = "en";
/** The setting that follows the operating system's list. */
export const SYSTEM_LANGUAGE = "system";
export const PSEUDO_LANGUAGE = "en-XA";
export const PSEUDO_LANGUAGE_ENV = "ORU_DESKTOP_PSEUDO_LANGUAGE";

export const BUNDLED_LANGUAGES = ["en", "zh-CN"] as const;

/** What the page needs from the host to make the same choice of language. */
export interface I18nEnvironment {
  systemLanguages: string[];
  pseudoLanguageEnabled: boolean;
}

export function availableLanguages(pseudoEnabled: boolean): string[] {
  return pseudoEnabled ? [...BUNDLED_LANGUAGES, PSEUDO_LANGUAGE] : [...BUNDLED_LANGUAGES];
}
