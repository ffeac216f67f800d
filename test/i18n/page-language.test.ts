// @vitest-environment happy-dom

import { applyBootLanguage, applyLanguageSetting, rememberBootLanguage } from "@renderer/i18n/language";
import { languagePickerOptions } from "@renderer/i18n/language-options";
import { showLanguage } from "@renderer/i18n/texts";
import { t } from "@shared/i18n/translate";
import { expect, test, vi } from "vitest";

const environment = { systemLanguages: ["de-DE", "zh-Hans-SG"], pseudoLanguageEnabled: false };

test("an unknown boot language shows English", async () => {
  rememberBootLanguage("fr");
  await applyBootLanguage();
  expect(document.documentElement.lang).toBe("en");
});

test("the resolved language is the next boot language, and the host is asked until it has answered once", async () => {
  const getEnvironment = vi.fn().mockRejectedValueOnce(new Error("busy")).mockResolvedValue(environment);
  vi.stubGlobal("oruDesktop", { i18n: { getEnvironment } });

  await expect(applyLanguageSetting("system")).rejects.toThrow("busy");
  await Promise.all([applyLanguageSetting("en"), applyLanguageSetting("system")]);
  expect(getEnvironment).toHaveBeenCalledTimes(2);

  await showLanguage("en");
  await applyBootLanguage();
  expect([document.documentElement.lang, t("common.cancel")]).toEqual(["zh-CN", "取消"]);
});

test("the picker names each language in itself and in the interface language", async () => {
  await showLanguage("en");
  expect(languagePickerOptions(environment)).toEqual([
    { value: "system", label: "System default (简体中文)" },
    { value: "en", label: "English" },
    { value: "zh-CN", label: "简体中文 (Chinese (China))" },
  ]);
});
