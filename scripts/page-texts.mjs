// The page doesn't get the whole catalogue. A module that names keys ("diff.title") imports their English texts, so
// that the bundler puts each text with the screens that show it. Translations stay in one file for each namespace.
import { join } from "node:path";
import { normalizePath } from "vite";
import { CATALOGUE, LANGUAGES, listNamespaces, localeFile, readNamespace } from "./locales.mjs";
import { ROOT } from "./project.mjs";

const SOURCES = normalizePath(join(ROOT, "src/"));
const TEXTS = "texts:";
const TRANSLATIONS = "translations:";
const SPELLED_KEY = /["`](\w+\.[\w.-]*)(["`]|\$\{)/g;

function emptyCatalogue() {
  const resources = Object.fromEntries(LANGUAGES.map((language) => [language, { translation: {} }]));
  return `export const LANGUAGE_RESOURCES = ${JSON.stringify(resources)};`;
}

/** The keys in a source text. Of a template, `tools.${kind}.done`, what stands before the placeholder: "tools.*". */
export function spelledKeys(code) {
  return Array.from(code.matchAll(SPELLED_KEY), ([, key, end]) => (end === "${" ? `${key}*` : key));
}

export function isSpelled(key, spelled) {
  const asked = key.replace(/_(one|other)$/, "");
  return spelled.some((name) => (name.endsWith("*") ? key.startsWith(name.slice(0, -1)) : asked === name));
}

function pick(tree, spelled, path) {
  const entries = Object.entries(tree).flatMap(([name, node]) => {
    const key = `${path}.${name}`;
    if (typeof node === "string") return isSpelled(key, spelled) ? [[name, node]] : [];
    const group = pick(node, spelled, key);
    return group ? [[name, group]] : [];
  });
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}

function textsModule(spelled, watch) {
  const texts = {};
  for (const namespace of new Set(spelled.map((key) => key.split(".", 1)[0]))) {
    watch(localeFile("en", namespace));
    const picked = pick(readNamespace("en", namespace), spelled, namespace);
    if (picked) texts[namespace] = picked;
  }
  const imports = Object.keys(texts).map((namespace) => `import "${TRANSLATIONS}${namespace}";`);
  return `${imports.join("\n")}
    import { offerTexts } from "@renderer/i18n/texts";
    offerTexts(${JSON.stringify(texts)});`;
}

function translationsModule(namespace) {
  const translations = LANGUAGES.filter((language) => language !== "en").map(
    (language) =>
      `"${language}": async () => (await import(${JSON.stringify(localeFile(language, namespace))})).default`,
  );
  return `import { offerTranslations } from "@renderer/i18n/texts";
    offerTranslations("${namespace}", { ${translations.join(", ")} });`;
}

/** @type {import("vite").Plugin} */
export const pageTexts = {
  name: "page-texts",
  enforce: "pre",
  resolveId: (id) => (id.startsWith(TEXTS) || id.startsWith(TRANSLATIONS) ? `\0${id}` : null),
  load(id) {
    if (id === CATALOGUE) return emptyCatalogue();
    if (id.startsWith(`\0${TRANSLATIONS}`)) return translationsModule(id.slice(TRANSLATIONS.length + 1));
    if (!id.startsWith(`\0${TEXTS}`)) return null;
    return textsModule(id.slice(TEXTS.length + 1).split(","), (path) => this.addWatchFile(path));
  },
  transform(code, id) {
    if (!id.startsWith(SOURCES) || !/\.tsx?$/.test(id)) return null;
    const namespaces = new Set(listNamespaces());
    const spelled = spelledKeys(code).filter((key) => namespaces.has(key.split(".", 1)[0]));
    if (spelled.length === 0) return null;
    // At the end, where it moves no line of the source.
    return { code: `${code}\nimport "${TEXTS}${[...new Set(spelled)].sort().join()}";`, map: null };
  },
};
