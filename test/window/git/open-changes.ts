/*
 * Launches the app on a folder with a scripted engine, opens the diff viewer by its shortcut and
 * hands back locators and small actions for the tests beside it. The engine is installed in the
 * same home the app starts with, and its settings are merged in at launch. Names are matched
 * exactly, so tests pass full labels.
 */
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished } from "vitest";

/** The window on a folder, with the diff viewer beside the chat. */
export async function openChanges(workspace: string, script: EngineScript = {}) {
  const home = tempDir("home");
  const engine = installEngine(script, { home });
  const { page, pageErrors } = await launchApp({
    home,
    workspace,
    ignoreNetwork: true,
    settings: { openToHomeOnLaunch: false, permissionMode: "trusted", ...engine.settings() },
  });
  // Runs when the calling test ends, so errors thrown in the page during the test fail it too.
  onTestFinished(() => expect(pageErrors).toEqual([]));
  const box = page.locator("[data-composer] textarea");
  // The shortcut is pressed once the composer shows that the page is up.
  await box.waitFor();
  await page.keyboard.press("Control+g");

  const viewer = page.getByRole("region", { name: "Diff Viewer" });
  const dialog = page.getByRole("dialog").or(page.getByRole("alertdialog"));
  await viewer.waitFor();

  return {
    page,
    engine,
    box,
    viewer,
    dialog,
    message: dialog.getByLabel("Commit message"),
    button: (name: string) => viewer.getByRole("button", { name, exact: true }),
    answer: (name: string) => dialog.getByRole("button", { name, exact: true }).last().click(),
    entry: (name: string) => viewer.getByRole("group", { name, exact: true }),
    // Looks for a collapsed button, so it opens an entry and is no means to close one.
    expand: (name: string) =>
      viewer
        .getByRole("group", { name, exact: true })
        .getByRole("button", { expanded: false })
        .first()
        .click(),
    // Polls until the names match in order as well; lists marked inert are left out.
    lists: (names: string[]) =>
      expect
        .poll(() =>
          viewer
            .locator("[data-diff-list]:not([inert]) [role=group]")
            .evaluateAll((entries) => entries.map(({ ariaLabel }) => ariaLabel)),
        )
        .toEqual(names),
    tells: (role: "alert" | "status", text: string | RegExp) =>
      viewer.getByRole(role).filter({ hasText: text }).waitFor(),
  };
}
