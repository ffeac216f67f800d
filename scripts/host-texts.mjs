// The host reads its texts as data, and those of a language only when it is used: as code, 400 KB of them would hold
// up every start.
import { CATALOGUE, joinLocale, LANGUAGES, listNamespaces, localeFile } from "./locales.mjs";

const textFile = (language) => `texts/${language}.json`;

function languageEntry(language) {
  const texts = `JSON.parse(readFileSync(new URL("./${textFile(language)}", import.meta.url), "utf8"))`;
  return `"${language}": { get translation() {
    const texts = ${texts};
    Object.defineProperty(this, "translation", { value: texts });
    return texts;
  } }`;
}

/** @type {import("vite").Plugin} */
export const hostTexts = {
  name: "host-texts",
  load(id) {
    if (id !== CATALOGUE) return null;
    for (const language of LANGUAGES) {
      for (const namespace of listNamespaces()) this.addWatchFile(localeFile(language, namespace));
      this.emitFile({ type: "asset", fileName: textFile(language), source: joinLocale(language) });
    }
    return `import { readFileSync } from "node:fs";
      export const LANGUAGE_RESOURCES = { ${LANGUAGES.map(languageEntry).join(", ")} };`;
  },
};
