import { applyLanguageSetting } from "@main/i18n/language";
import { availableLanguages } from "@shared/i18n/languages";
import { pseudoLocalize } from "@shared/i18n/pseudo";
import { normalizeLanguageSetting, resolveLanguage } from "@shared/i18n/resolve";
import { i18n, type TextKey, t, tEnglish } from "@shared/i18n/translate";
import { createFakeShell } from "@test/support/fake-shell";
import { afterEach, expect, test, vi } from "vitest";

afterEach(() => i18n.changeLanguage("en"));

test.each([
  ["", ""],
  ["Settings", "[Šéţţîñĝš ~~~]"],
  ["+{{count}} more", "[+{{count}} ɱöŕé ~~~~~~]"],
  ["<code>a</code>", "[<code>á</code> ~~~~~]"],
  ["{{a <b", "[{{á <ƀ ~~~]"],
  ["é1😀", "[é1😀 ~~]"],
])("the pseudo form of %j is %j", (text, expected) => {
  expect(pseudoLocalize(text)).toBe(expected);
});

test.each([
  ["system", ["de-DE", "zh-CN"], false, "zh-CN"],
  ["system", ["zh-SG", "en"], false, "zh-CN"],
  ["system", ["zh-TW"], false, "en"],
  ["system", ["zh_CN", "EN"], false, "en"],
  ["system", ["en-GB", "zh-CN"], true, "en"],
  ["system", ["en-XA", "zh-CN"], true, "en-XA"],
  ["en-XA", ["zh-Hans"], false, "zh-CN"],
  ["zh-CN", [], false, "zh-CN"],
])("setting %s with system languages %j (pseudo: %s) selects %s", (setting, system, pseudo, expected) => {
  expect(resolveLanguage(setting, system, availableLanguages(pseudo))).toBe(expected);
});

test("a stored language that is not on offer reads as the system's", () => {
  for (const stored of ["en-XA", "fr", 3, null]) {
    expect(normalizeLanguageSetting(stored, availableLanguages(false))).toBe("system");
  }
});

test("a switch is immediate, heard once, and leaves the log's texts English", () => {
  const { app } = createFakeShell();
  const heard = vi.fn();
  i18n.on("languageChanged", heard);
  applyLanguageSetting(app, "zh-CN");
  applyLanguageSetting(app, "zh-CN");

  expect(heard).toHaveBeenCalledOnce();
  expect(t("permissions.prompt.title", { tool: "<a/b>" })).toBe("允许 <a/b>？");
  expect(tEnglish("permissions.prompt.title", { tool: "edit" })).toBe("Allow edit?");
  expect(t("no.such:key" as TextKey)).toBe("no.such:key");
});

test("values go in as they are, even when they look like placeholders", () => {
  const command = "echo {{command}} $t(app.quit) $&";
  expect(t("permissions.prompt.command", { command })).toBe(`Command:\n${command}`);
});

test("the pseudo language is generated from English", async () => {
  await i18n.changeLanguage("en-XA");
  expect(t("language.nativeName")).toBe("[Éñĝļîšĥ ~~~]");
});
