import { readdirSync } from "node:fs";
import { basename } from "node:path";
import { BUNDLED_LANGUAGES } from "@shared/i18n/languages";
import { LANGUAGE_RESOURCES, type TextTree } from "@shared/i18n/resources";
import { expect, test } from "vitest";

/** Groups and keys that show their English text in Chinese too. */
const UNTRANSLATED = [
  "diagnostics.resolutionSource.bundled",
  "settings.distribution",
  // An untouched profile page is known by its English texts.
  "profileTemplates",
  "topics",
  "financeDesign",
  "travelOps",
  "travelDecisions",
  "travelPack",
  "journeyAtlas",
];

function flatten(tree: TextTree, prefix = ""): [key: string, text: string][] {
  return Object.entries(tree).flatMap(([key, node]): [string, string][] =>
    typeof node === "string" ? [[prefix + key, node]] : flatten(node, `${prefix}${key}.`),
  );
}

const english = new Map(flatten(LANGUAGE_RESOURCES.en.translation));
const chinese = new Map(flatten(LANGUAGE_RESOURCES["zh-CN"].translation));
const keysWhere = (texts: Map<string, string>, isFaulty: (key: string, text: string) => boolean) =>
  [...texts].filter(([key, text]) => isFaulty(key, text)).map(([key]) => key);

test.each(BUNDLED_LANGUAGES)("every namespace file of %s is in the catalogue", (language) => {
  const files = readdirSync(new URL(`../../src/shared/i18n/locales/${language}`, import.meta.url));
  const namespaces = Object.keys(LANGUAGE_RESOURCES[language].translation);
  expect(namespaces.sort()).toEqual(files.map((file) => basename(file, ".json")).sort());
});

test("English has no empty text and no half of a plural pair", () => {
  const twin = (key: string) =>
    key.replace(/_(one|other)$/, (suffix) => (suffix === "_one" ? "_other" : "_one"));
  expect(keysWhere(english, (key, text) => text === "" || !english.has(twin(key)))).toEqual([]);
});

test("no text takes every computer for a Mac", () => {
  const texts = [...english, ...chinese];
  expect(texts.filter(([, text]) => /(this|这台|此) ?Mac|⌘/.test(text))).toEqual([]);
});

test("Chinese has the keys of English, with one plural form", () => {
  expect([...chinese.keys()].sort()).toEqual(keysWhere(english, (key) => !key.endsWith("_one")).sort());
});

test("a translation keeps the placeholders and tags of its English text", () => {
  const marks = (text = "") => [...new Set(text.match(/\{\{\w+\}\}|<\/?\w+>/g))].sort().join();
  expect(keysWhere(chinese, (key, text) => text !== "" && marks(text) !== marks(english.get(key)))).toEqual(
    [],
  );
});

test("Chinese words every text but the untranslated ones", () => {
  const isUntranslated = (key: string) => UNTRANSLATED.some((path) => `${key}.`.startsWith(`${path}.`));
  expect(keysWhere(chinese, (key, text) => (text === "") !== isUntranslated(key))).toEqual([]);
});
