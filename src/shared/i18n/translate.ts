import { createInstance, type ParseKeys } from "i18next";
import { FALLBACK_LANGUAGE, NAMESPACE, PSEUDO_LANGUAGE } from "./languages";
import type { en } from "./locales/en";
import { pseudoLocalizeTree } from "./pseudo";
import { LANGUAGE_RESOURCES, type TextTree } from "./resources";

declare module "i18next" {
  interface CustomTypeOptions {
    resources: { [NAMESPACE]: typeof en };
  }
}

export type TextKey = ParseKeys;
export type TextValues = Record<string, unknown>;
export type Translate = (key: TextKey, values?: TextValues) => string;

let pseudoTexts: TextTree | undefined;

/** This process's translator; host and page each have their own. */
export const i18n = createInstance();

void i18n.init({
  lng: FALLBACK_LANGUAGE,
  fallbackLng: FALLBACK_LANGUAGE,
  load: "currentOnly",
  defaultNS: NAMESPACE,
  nsSeparator: false,
  initAsync: false,
  returnEmptyString: false,
  interpolation: { escapeValue: false },
  resources: {
    ...LANGUAGE_RESOURCES,
    [PSEUDO_LANGUAGE]: {
      // Built on first use: hardly any run needs it, and every start would pay for it.
      get [NAMESPACE]() {
        pseudoTexts ??= pseudoLocalizeTree(LANGUAGE_RESOURCES.en[NAMESPACE]);
        return pseudoTexts;
      },
    },
  },
});

/** In the interface language. */
export const t: Translate = (key, values) => i18n.t(key, { ...values });

/** For the log, the diagnostics report and stored labels. */
export const tEnglish: Translate = (key, values) => i18n.t(key, { ...values, lng: FALLBACK_LANGUAGE });
