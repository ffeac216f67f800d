// The page doesn't get the whole catalogue. A module that names a key ("diff.title") imports that namespace, so
// the bundler puts each namespace with the screens that use it, and its translations in files of their own.
import { readdirSync } from "node:fs";
import { basename, join } from "node:path";
import { normalizePath } from "vite";
import { ROOT } from "./project.mjs";

const SOURCES = normalizePath(join(ROOT, "src"));
const LOCALES = `${SOURCES}/shared/i18n/locales`;
const CATALOGUE = `${SOURCES}/shared/i18n/resources.ts`;
const PREFIX = "texts:";
const KEY_START = /["`](\w+)\.[\w$]/g;

const folders = readdirSync(LOCALES, { withFileTypes: true }).filter((entry) => entry.isDirectory());
const LANGUAGES = folders.map(({ name }) => name);

function emptyCatalogue() {
  const resources = Object.fromEntries(LANGUAGES.map((language) => [language, { translation: {} }]));
  return `export const LANGUAGE_RESOURCES = ${JSON.stringify(resources)};`;
}

function namespaceModule(name) {
  const file = (language) => JSON.stringify(`${LOCALES}/${language}/${name}.json`);
  const translations = LANGUAGES.filter((language) => language !== "en").map(
    (language) => `"${language}": async () => (await import(${file(language)})).default`,
  );
  return `import english from ${file("en")};
    import { offerTexts } from "@renderer/i18n/texts";
    offerTexts("${name}", english, { ${translations.join(", ")} });`;
}

/** @type {import("vite").Plugin} */
export const pageTexts = {
  name: "page-texts",
  enforce: "pre",
  resolveId: (id) => (id.startsWith(PREFIX) ? `\0${id}` : null),
  load(id) {
    if (id === CATALOGUE) return emptyCatalogue();
    return id.startsWith(`\0${PREFIX}`) ? namespaceModule(id.slice(PREFIX.length + 1)) : null;
  },
  transform(code, id) {
    if (!id.startsWith(SOURCES) || !/\.tsx?$/.test(id)) return null;
    const named = new Set(Array.from(code.matchAll(KEY_START), ([, name]) => name));
    if (named.size === 0) return null;
    const used = readdirSync(`${LOCALES}/en`)
      .map((file) => basename(file, ".json"))
      .filter((name) => named.has(name));
    // At the end, where they move no line of the source.
    return { code: code + used.map((name) => `\nimport "${PREFIX}${name}";`).join(""), map: null };
  },
};
