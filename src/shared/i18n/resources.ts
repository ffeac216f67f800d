import { type BUNDLED_LANGUAGES, NAMESPACE } from "./languages";
import { en } from "./locales/en";
import { zhCN } from "./locales/zh-CN";

export interface TextTree {
  [key: string]: string | TextTree;
}

/** In the built page these start empty and fill as screens load: see `renderer/src/i18n/texts.ts`. */
export const LANGUAGE_RESOURCES: Record<(typeof BUNDLED_LANGUAGES)[number], { [NAMESPACE]: TextTree }> = {
  en: { [NAMESPACE]: en },
  "zh-CN": { [NAMESPACE]: zhCN },
};
