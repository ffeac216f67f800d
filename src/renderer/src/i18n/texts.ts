// Texts arrive bit by bit. English, on which every language falls back, comes with the code that names its keys
// (scripts/page-texts.mjs arranges that); a translation is fetched by namespace, only for the language in use.
import { FALLBACK_LANGUAGE, NAMESPACE, PSEUDO_LANGUAGE } from "@shared/i18n/languages";
import { pseudoLocalizeTree } from "@shared/i18n/pseudo";
import type { TextTree } from "@shared/i18n/resources";
import { i18n } from "@shared/i18n/translate";

/** By language. */
type Translations = Record<string, () => Promise<TextTree>>;

const offered = new Map<string, Translations>();
let wantedLanguage: string = FALLBACK_LANGUAGE;

const textsOf = (language: string): TextTree => i18n.getResourceBundle(language, NAMESPACE);

/** Adds to the English texts that earlier code has brought. */
export function offerTexts(english: TextTree): void {
  i18n.addResourceBundle(FALLBACK_LANGUAGE, NAMESPACE, english, true, true, { silent: true, skipCopy: true });
}

export function offerTranslations(namespace: string, translations: Translations): void {
  offered.set(namespace, translations);
}

async function loadNamespace(language: string, name: string, translations: Translations): Promise<void> {
  const load = translations[language];
  if (!load || textsOf(language)[name]) return;
  try {
    textsOf(language)[name] = await load();
  } catch (error) {
    // English shows instead, and the next screen that loads asks again.
    console.warn(`[i18n] ${language} texts of "${name}" unavailable`, error);
  }
}

/** Translates all code that has been loaded so far. Never rejects. */
export async function loadTexts(): Promise<void> {
  if (wantedLanguage === PSEUDO_LANGUAGE) {
    Object.assign(textsOf(PSEUDO_LANGUAGE), pseudoLocalizeTree(textsOf(FALLBACK_LANGUAGE)));
  }
  await Promise.all(Array.from(offered, (entry) => loadNamespace(wantedLanguage, ...entry)));
}

/** Switches in one step, once the texts are there. Of two calls that overlap, the later one holds. */
export async function showLanguage(code: string): Promise<void> {
  wantedLanguage = code;
  await loadTexts();
  if (wantedLanguage !== code) return;
  if (i18n.language !== code) await i18n.changeLanguage(code);
  document.documentElement.lang = code;
}
