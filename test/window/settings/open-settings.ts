import type { Page } from "playwright-core";
import { expect } from "vitest";
import { expectAccessible } from "../composer/open-chat";

/** With the whole page in sight: the checker takes a label that is scrolled away for a missing one. */
export async function expectSettingsAccessible(page: Page) {
  const size = await page.evaluate(() => ({ width: innerWidth, height: innerHeight }));
  await page.setViewportSize({ ...size, height: 3000 });
  await expectAccessible(page);
  await page.setViewportSize(size);
}

/** Opens the settings page by its key, on one of its categories. The window needs a workspace. */
export async function openSettings(page: Page, category: string) {
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const categories = page.getByRole("navigation", { name: "Settings categories" });
  const show = (name: string) => categories.getByRole("button", { name, exact: true }).click();
  await page.locator("[data-sidebar]").waitFor();
  await page.keyboard.press("Control+Comma");
  await show(category);

  async function finish(name: string) {
    await button(name).click();
    await button("Saved!").waitFor();
  }
  return {
    button,
    categories,
    show,
    toggle: (name: string) => page.getByRole("switch", { name, exact: true }),
    select: (name: string) => page.getByRole("combobox", { name, exact: true }),
    field: (name: string) => page.getByRole("textbox", { name, exact: true }),
    save: () => finish("Save Settings"),
    async reset() {
      await button("Save Settings").waitFor();
      await finish("Reset to Defaults");
    },
    expectStored: (settings: object) =>
      expect.poll(() => page.evaluate(() => oruDesktop.settings.getAll())).toMatchObject(settings),
  };
}
