/*
 * Drives the settings pages for plugins, skills and diagnostics in a launched app. openDemo
 * prepares a demo home, a local package site and a recording xdg-open, and hands them to the app
 * through its environment. The tests then act through the page and confirm the outcome on disk, in
 * the site's lookups or in the opener's calls. Both end by checking that the page raised no
 * errors.
 */
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { launchApp } from "@test/support/app";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Locator } from "playwright-core";
import { expect, onTestFinished, test } from "vitest";
import { PUBLISHED_PACKAGES } from "../../demo/packages-and-skills.mjs";
import { prepareDemo } from "../../demo/prepare-demo.mjs";
import { readManifest, writeFile } from "../../stand-ins/engine/packages/store.js";
import { startPackageSite } from "../../stand-ins/package-site.js";
import { openSettings } from "../settings/open-settings";

/**
 * Enough entries to push the catalogue past the 100 rows it shows at first; with the published
 * packages it comes to 125.
 */
const FILLERS = Array.from({ length: 120 }, (_, index) => ({ name: `filler-${index}`, tags: {} }));

/**
 * The exact match matters: by default a name matches as a substring, and "Install" would also find
 * longer names that contain it.
 */
const button = (scope: Pick<Locator, "getByRole">, name: string) =>
  scope.getByRole("button", { name, exact: true });

async function openDemo() {
  // Started before the app, whose environment needs the site's addresses.
  const site = await startPackageSite([...PUBLISHED_PACKAGES, ...FILLERS]);
  onTestFinished(site.close);
  const { home, dataDir, project, env } = prepareDemo({ root: tempDir() });
  const bin = tempDir("bin");
  const opener = standInProgram(bin, "xdg-open");
  const app = await launchApp({
    home,
    dataDir,
    env: { ...env, ...site.env, PATH: `${bin}:${process.env.PATH}` },
  });
  const { page } = app;
  return {
    ...app,
    site,
    project,
    opener,
    async openTool(name: string) {
      await openSettings(page, "Tools & diagnostics");
      await button(page.getByRole("main"), name).click();
    },
    expectAccessible: async () => expect(await seriousAccessibilityFaults(page)).toEqual([]),
  };
}

test("packages are installed from the catalogue, updated and removed, and a failure is told", async () => {
  const { page, pageErrors, home, site, opener, openTool, expectAccessible } = await openDemo();
  const rows = page.getByRole("tabpanel").getByRole("listitem");
  const row = (name: string) => rows.filter({ hasText: name });
  // Read from the installed package's own manifest, so a message on the page isn't the only proof.
  // After a removal the version is undefined.
  const versionOnDisk = (name: string) => readManifest(join(home, ".oru", "agent", "npm"), name).version;

  await openTool("Plugins");
  await page.getByText("2 updates available").waitFor();
  await row("phased-runs").getByText("v2.3.1 → v2.4.0").waitFor();
  await expectAccessible();
  await button(page, "Update phased-runs").click();
  await page.getByText("Updated npm:phased-runs. Restart Oru to load it.").waitFor();
  await page.getByText("1 update available").waitFor();
  expect(versionOnDisk("phased-runs")).toBe("2.4.0");
  // The opened address is checked further down, together with the catalogue's, so that one
  // comparison covers both and their order.
  await button(row("phased-runs"), "View on npm").click();

  // Moves to the catalogue tab by keyboard from the tab that has the focus.
  await page.getByRole("tab", { name: "Installed 4" }).press("ArrowRight");
  await page.getByText("Showing 100 of 125").waitFor();
  expect(await rows.count()).toBe(100);
  await expectAccessible();
  const search = page.getByRole("textbox", { name: "Search packages..." });
  // Two words in mixed case have to narrow the list to one row, since the click below fails if
  // several Install buttons match.
  await search.fill("RATE jonas");
  // A double click must not install twice; the single lookup counted below proves that the second
  // click had no effect.
  await button(rows, "Install").dblclick();
  await row("exchange-rates").getByText("Installed").waitFor();
  expect(versionOnDisk("exchange-rates")).toBe("1.3.2");
  expect(site.lookups.filter((path) => path.includes("exchange-rates"))).toHaveLength(1);
  await search.fill("nothing of the kind");
  // The button is labelled with the site's host and port, and the port varies between runs.
  await page.getByRole("button", { name: /^127\.0\.0\.1:\d+\/packages$/ }).click();
  await expect
    .poll(() => opener.calls().flat())
    .toEqual([`${site.env.ORU_DESKTOP_PACKAGE_PAGES_URL}/phased-runs`, site.env.ORU_DESKTOP_CATALOG_URL]);

  await page.getByRole("tab", { name: "Installed 5" }).click();
  await button(row("exchange-rates"), "Remove package").click();
  await page.getByText("Removed npm:exchange-rates").waitFor();
  expect(await rows.count()).toBe(4);
  expect(versionOnDisk("exchange-rates")).toBeUndefined();

  const field = page.getByRole("textbox", { name: "Package to install" });
  // The first spec is refused for its form, the second by the registry. In both cases the message
  // is shown and the field is emptied.
  for (const [spec, message] of [
    ["npm:x@^1", "Invalid package specification"],
    ["npm:unheard-of", "unheard-of is not in this registry"],
  ] as const) {
    await field.fill(spec);
    await field.press("Enter");
    await page.getByRole("alert").getByText(message).waitFor();
    await expect.poll(() => field.inputValue()).toBe("");
  }
  await page.getByRole("tab", { name: /^Skills/ }).click();
  await row("balance-ledger").waitFor();
  // Low enough for the list, which holds no control, to scroll.
  await page.setViewportSize({ width: 800, height: 400 });
  await expectAccessible();
  // The message of the last failed install outlives the change of tab and stays until it is
  // dismissed.
  await button(page.getByRole("alert"), "Dismiss").click();
  await page.getByRole("alert").waitFor({ state: "detached" });
  expect(pageErrors).toEqual([]);
});

test("a skill is read and run, and the diagnostics show this run's paths and log", async () => {
  const { page, pageErrors, home, dataDir, project, openTool, expectAccessible } = await openDemo();
  const section = (name: string) => page.getByRole("region", { name, exact: true });

  await openTool("Skills");
  await button(section("package"), "balance-ledger").waitFor();
  await button(section("global"), "release-notes").click();
  await page.getByRole("article").getByText("Be brief.").waitFor();
  await button(section("project"), "add-a-trip").press("Enter");
  const detail = page.getByRole("article", { name: "add-a-trip" });
  await detail.getByRole("heading", { name: "Add a trip", exact: true }).waitFor();
  expect(await detail.innerText()).toContain("name: add-a-trip");
  await expectAccessible();
  // A code block should be a tab stop only while it overflows, since keyboard users need the focus
  // to scroll it. The count goes from 0 to 1 when 400 characters are appended, then to 2 when the
  // narrower window makes another block overflow.
  const tabStops = detail.locator("pre[tabindex='0']");
  expect(await tabStops.count()).toBe(0);
  // As in an answer that is being written, the last line grows too long.
  await detail
    .locator("pre code")
    .last()
    .evaluate((code) => code.append("more".repeat(100)));
  await expect.poll(() => tabStops.count()).toBe(1);
  await page.setViewportSize({ width: 800, height: 600 });
  await expect.poll(() => tabStops.count()).toBe(2);
  await expectAccessible();
  // The command is placed in the composer with a trailing space for arguments, and isn't sent.
  await button(detail, "Run").click();
  await expect.poll(() => page.locator("[data-composer] textarea").inputValue()).toBe("/skill:add-a-trip ");

  await openTool("Diagnostics");
  await section("Storage").getByText(join(dataDir, "settings.json")).waitFor();
  await section("Workspaces").getByText(project).waitFor();
  await section("Oru Binary").getByText("1.2.3", { exact: true }).waitFor();
  await section("Providers").getByText("No custom providers configured").waitFor();

  // Names a variable that isn't set for the app. The page said before that there were no custom
  // providers, so the new text proves that the refresh read the file again.
  writeFile(join(home, ".oru", "agent", "models.json"), {
    providers: { "night-batch": { apiKey: "$NIGHT_BATCH_KEY", models: [{ id: "m" }] } },
  });
  // A folder in place of this file makes the next run of the engine's tool log a warning.
  writeFile(join(home, ".oru", ".env", "file"), "");
  await button(page, "Refresh diagnostics").click();
  await section("Providers").getByText("env var missing ($NIGHT_BATCH_KEY)").waitFor();
  // The warning may be logged more than once, and waiting on several matches would fail without
  // first().
  await section("Recent Errors")
    .getByText(`Could not read ${join(home, ".oru", ".env")}`)
    .first()
    .waitFor();
  await expectAccessible();
  expect(pageErrors).toEqual([]);
});
