/*
 * Stores a conversation for a folder, deletes the folder, and opens the conversation from a window
 * on another project. It must be readable at its end, offer a change of folder, and leave the list
 * of workspaces as it was.
 */
import { rmSync } from "node:fs";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

test("a conversation whose folder is gone opens to be read, beside the offer to choose another", async () => {
  const [home, project, checkout] = [tempDir("home"), tempDir("project"), tempDir("checkout")];
  const engine = installEngine({}, { home });
  // Forty messages of several lines overflow the window, so the last, "Text 39.", is in view only
  // if the dialog has scrolled to the end.
  const messages = Array.from({ length: 40 }, (_, index) => `Text ${index}.\n\n- One\n- Two`);
  engine.pastSession({ cwd: checkout, name: "Task talk", messages });
  rmSync(checkout, { recursive: true });
  const { page, pageErrors } = await launchApp({
    home,
    workspace: project,
    settings: { openToHomeOnLaunch: false, ...engine.settings() },
  });
  await page.getByRole("button", { name: "Workspace conversations" }).click();
  // The session belongs to the deleted folder, not to the open project, so the list must first be
  // widened.
  await page.getByRole("button", { name: "Current Only" }).click();
  await page.getByText("Task talk", { exact: true }).click();

  const dialog = page.getByRole("dialog", { name: "Task talk" });
  await dialog.getByRole("button", { name: "Change folder…" }).waitFor();
  // Where it ended, as a conversation opens.
  const isInView = (element: Element) => {
    // This runs in the page, where innerHeight is the window's height; the text must lie wholly
    // inside it.
    const { top, bottom } = element.getBoundingClientRect();
    return top > 0 && bottom < innerHeight;
  };
  await expect.poll(() => dialog.getByText("Text 39.").evaluate(isInView)).toBe(true);
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
  // toMatchObject compares the length of arrays, so reading the conversation must not have added
  // its folder as a second workspace.
  expect(await page.evaluate(() => oruDesktop.workspace.list())).toMatchObject([{ path: project }]);
  expect(pageErrors).toEqual([]);
});
