/*
 * Measures what the window loads first and checks which texts are in it, then records what the
 * page shows during a reload in another language. The expected texts come from the same resources
 * as the app's, so rewording them doesn't break the tests. The recorder must be installed before
 * the reload, and it is read once the search has shown its own field.
 */
import { pseudoLocalize } from "@shared/i18n/pseudo";
import { LANGUAGE_RESOURCES } from "@shared/i18n/resources";
import { i18n, t } from "@shared/i18n/translate";
import { launchApp } from "@test/support/app";
import { FIRST_LOAD_BUDGET_BYTES, measureFirstLoad } from "@test/support/first-load";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const chinese = i18n.getFixedT("zh-CN");
const FIRST_LINE = "workspaceHub.localIntro";
const SEARCH_FIELD = "workspaceSearch.placeholder";
/**
 * Finds a key shown in place of its text: a top-level name from the English resources, a dot and a
 * small letter, as in "workspaceHub.l".
 */
const A_KEY = new RegExp(`\\b(${Object.keys(LANGUAGE_RESOURCES.en.translation).join("|")})\\.[a-z]`);

test("the first load keeps its budget, and has no texts of other languages or later screens", async () => {
  const { page } = await launchApp({ workspace: tempDir("harbour") });
  const { bytes, files } = await measureFirstLoad(page);
  expect(bytes, "load what the hub's home and the chat don't need with `onDemand`").toBeLessThan(
    FIRST_LOAD_BUDGET_BYTES,
  );

  const texts = [t(FIRST_LINE), chinese(FIRST_LINE), t(SEARCH_FIELD)];
  // English for the first screen is in; its Chinese version and the search's English are not.
  expect(texts.map((text) => files.some((code) => code.includes(text)))).toEqual([true, false, false]);
});

test.for([
  ["zh-CN", chinese(FIRST_LINE), chinese(SEARCH_FIELD)],
  ["en-XA", pseudoLocalize(t(FIRST_LINE)), pseudoLocalize(t(SEARCH_FIELD))],
] as const)("in %s no screen shows English or a key before its texts", async ([language, hint, field]) => {
  const { page } = await launchApp({
    workspace: tempDir("harbour"),
    settings: { language },
    env: { ORU_DESKTOP_PSEUDO_LANGUAGE: "1" },
  });
  await page.getByText(hint).waitFor();

  await page.addInitScript(() => {
    const seen = new Set<string>();
    Object.assign(window, { seen });
    // Keeps the whole body after each batch of changes, so a text that was there only briefly is
    // still found. The set drops repeats.
    const note = () => seen.add(document.getElementById("root") ? document.body.innerHTML : "");
    new MutationObserver(note).observe(document, { childList: true, characterData: true, subtree: true });
  });
  await page.reload();
  expect((await measureFirstLoad(page)).bytes).toBeLessThan(FIRST_LOAD_BUDGET_BYTES);
  await page.keyboard.press("Control+K");
  await page.getByPlaceholder(field).waitFor();

  const seen = await page.evaluate(() => [...Reflect.get(window, "seen")].join("\n"));
  for (const english of [t(FIRST_LINE), t(SEARCH_FIELD)]) expect(seen).not.toContain(english);
  // A failure prints the key that was found, rather than the whole recorded HTML.
  expect(seen.match(A_KEY)?.[0]).toBeUndefined();
});
