/*
 * These tests press real key combinations to check how shortcuts are recorded, refused, applied
 * and stored. A focused shortcut field takes the next combination for itself; outside it the same
 * keys run their command. The tests therefore watch both the field's text and the effect in the
 * window, before Save, after a restart and after a reset.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { expectAccessible, expectFocus, openChat } from "../composer/open-chat";
import { openSettings } from "./open-settings";

const sidebar = (page: Page) => page.locator("[data-sidebar]");

test("a combination is recorded or refused, acts at once, and is kept by Save", async () => {
  const app = await openChat();
  const { keyboard } = app.page;
  const { button, field, save } = await openSettings(app.page, "Behavior");
  await field("Sidebar").click();
  // The window's own keys among them: while recording they close and reload nothing.
  for (const [keys, refusal] of [
    ["k", "Use Cmd or Ctrl with a letter"],
    ["Control+Q", "is reserved"],
    ["Control+G", "Ctrl+G is already used by Diff viewer."],
    ["Control+W", "is reserved"],
    ["Control+K", "Ctrl+K is already used by Command palette."],
    ["Control+R", "is reserved"],
  ] as const) {
    await keyboard.press(keys);
    await app.page.getByRole("alert").filter({ hasText: refusal }).waitFor();
  }
  await expectAccessible(app.page);
  await keyboard.press("Escape");
  // Escape gives up the recording and the old combination stays.
  await expect.poll(() => field("Sidebar").inputValue()).toBe("Ctrl+B");

  // Tab has to move on instead of being recorded, or the keyboard could not get out of the field.
  await keyboard.press("Tab");
  await expectFocus(button("Disable shortcut for Sidebar"));
  await keyboard.press("Shift+Tab");
  await keyboard.press("Control+Alt+J");
  await expect.poll(() => field("Sidebar").inputValue()).toBe("Ctrl+Alt+J");
  // Not saved yet, but already in force: this press hides the sidebar and the next one brings it
  // back.
  await keyboard.press("Control+Alt+J");
  await sidebar(app.page).waitFor({ state: "hidden" });
  await keyboard.press("Control+Alt+J");
  await button("Disable shortcut for Note picker").click();
  await field("Command palette").press("Control+J");
  await save();

  const { page } = await app.restart();
  const next = await openSettings(page, "Behavior");
  expect(await next.field("Note picker").inputValue()).toBe("Disabled");
  // This press must open nothing, since a single Escape below has to leave no dialog at all.
  await page.keyboard.press("Control+Shift+P");
  await page.keyboard.press("Control+J");
  await page.getByPlaceholder(/^Search commands/).waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => page.getByRole("dialog").count()).toBe(0);
  await page.keyboard.press("Control+Alt+J");
  await sidebar(page).waitFor({ state: "hidden" });
  await next.button("Reset shortcuts").click();
  // Works again right after the reset, without Save.
  await page.keyboard.press("Control+B");
  await sidebar(page).waitFor();
});

test("the keys of the panels and the model selector work from the settings", async () => {
  const { page } = await openChat();
  // Only a pressed button counts, so finding it means that its panel is open.
  const railButton = (name: string) =>
    page.getByRole("button", { name: new RegExp(`^${name}`), pressed: true }).first();
  for (const [keys, opened] of [
    ["Control+Shift+M", page.getByRole("dialog", { name: "Select model" })],
    ["Control+Shift+E", railButton("File tree")],
    ["Control+G", railButton("Diff viewer")],
    ["Control+Shift+U", railButton("Review panel")],
    ["Control+Backquote", railButton("Terminal")],
    ["Control+Shift+H", page.locator("[data-view=diff]")],
  ] as const) {
    // Each key has to work from the settings page, which the one before may have left.
    await page.keyboard.press("Control+Comma");
    await page.locator("[data-view=settings]").waitFor();
    await page.keyboard.press(keys);
    await opened.waitFor();
  }
});
