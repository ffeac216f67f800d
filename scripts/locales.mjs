import { readdirSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";
import { normalizePath } from "vite";
import { ROOT } from "./project.mjs";

const SHARED = normalizePath(join(ROOT, "src/shared/i18n"));
/** The module that imports every text. Only tests use it as it stands: host and page each get theirs more cheaply. */
export const CATALOGUE = `${SHARED}/resources.ts`;

const folders = readdirSync(`${SHARED}/locales`, { withFileTypes: true }).filter((entry) =>
  entry.isDirectory(),
);
export const LANGUAGES = folders.map(({ name }) => name);

export const localeFile = (language, namespace) => `${SHARED}/locales/${language}/${namespace}.json`;
export const readNamespace = (language, namespace) =>
  JSON.parse(readFileSync(localeFile(language, namespace), "utf8"));

export function listNamespaces() {
  return readdirSync(`${SHARED}/locales/en`).map((file) => basename(file, ".json"));
}

/** The texts are kept in one file per namespace; this is what they are together, as JSON. */
export function joinLocale(language) {
  const entries = listNamespaces().map((namespace) => [namespace, readNamespace(language, namespace)]);
  return JSON.stringify(Object.fromEntries(entries));
}
