/*
 * Starts the built application twice on the same data and asks the page's own interface for the
 * settings and the workspace.
 */
import { launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it("runs the whole application on the shell, and finds its workspace again after a restart", async () => {
  const workspace = tempDir("project");
  const first = await launchApp({ workspace, settings: { language: "zh-CN" } });
  expect(await first.page.title()).toBe("Morlex Oru");
  expect(await first.page.evaluate(() => oruDesktop.settings.getAll())).toMatchObject({ language: "zh-CN" });

  const { page } = await first.restart();
  // The first process must have ended normally, not been killed by the restart.
  expect(await first.exited).toBe(0);
  expect(await page.evaluate(() => oruDesktop.workspace.getActive())).toMatchObject({ path: workspace });
});
