import { launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const FAULT = "Failed to render content";

test.each([".js", ".css"])("Retry brings a dialog whose %s file could not be loaded", async (ending) => {
  const { page } = await launchApp({ workspace: tempDir("harbour") });
  await page.locator("[data-view=chat] textarea").waitFor({ state: "attached" });
  const countSheets = () =>
    page.evaluate(
      () => [...document.querySelectorAll("link")].filter(({ sheet }) => sheet?.cssRules.length).length,
    );
  const sheetsBefore = await countSheets();
  await page.route(`**/assets/*${ending}`, (route) => route.fulfill({ status: 404 }));

  await page.keyboard.press("Control+K");
  const fault = page.getByRole("alertdialog", { name: FAULT });
  await fault.getByRole("button", { name: "Retry" }).click();
  await fault.getByRole("button", { name: "Reload" }).waitFor();

  await page.unrouteAll();
  await fault.getByRole("button", { name: "Retry" }).click();
  await page.getByRole("dialog").getByRole("combobox").waitFor();
  expect(await countSheets()).toBeGreaterThan(sheetsBefore);
});

test("what is typed while a dialog loads arrives in its field, and nowhere else", async () => {
  const { page } = await launchApp({ workspace: tempDir("harbour") });
  const request = page.locator("[data-view=home] textarea");
  await request.click();
  let release = () => {};
  const typed = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route("**/workspace-search-*.js", (route) => typed.then(() => route.continue()));

  await page.keyboard.press("Control+K");
  await page.keyboard.type("tidx");
  await page.keyboard.press("Backspace");
  release();
  await page.keyboard.type("e tables");
  await expect.poll(() => page.getByRole("dialog").getByRole("combobox").inputValue()).toBe("tide tables");
  expect(await request.inputValue()).toBe("");
});
