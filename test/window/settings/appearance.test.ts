/*
 * Checks the appearance settings by what they do to the page, mainly the style properties set on
 * its root element. The first test changes the settings, saves, and looks again after a restart.
 * The second takes a theme through the editor and through a file outside the application; the
 * third gets themes from a local site that also answers badly on purpose. In the last two the
 * theme files on disk are compared as well, so a refused theme must leave no trace there.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { join } from "node:path";
import { startPublicSite } from "@test/stand-ins/public-site/public-site";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { theme } from "@test/themes/sample-theme";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { clickAgain, expectAccessible, expectFocus, folderWith, openChat } from "../composer/open-chat";
import { openSettings } from "./open-settings";

const [DARK, LIGHT, NORD] = ["#0a0a0a", "#ffffff", "#2e3440"];
const PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

/**
 * Reads the inline style of the root element, so a value that comes from a stylesheet does not
 * count and an unset property reads as "". Values are lowered in case, so expected ones must be
 * written in lower case. The matcher is chained by the caller, and the read repeats until it
 * holds.
 */
const expectRoot = (page: Page, property: string) =>
  expect.poll(() =>
    page.evaluate((name) => document.documentElement.style.getPropertyValue(name).toLowerCase(), property),
  );
const expectPaint = (page: Page, color: string) => expectRoot(page, "--color-app").toBe(color);
const alert = (page: Page, text: string) => page.getByRole("alert").filter({ hasText: text }).waitFor();
const themeFiles = (dataDir: string) => readdirSync(join(dataDir, "themes"));

test("every appearance setting takes effect, and is there after a restart", async () => {
  const app = await openChat({
    project: folderWith({ "a.txt": "text" }),
    settings: { systemLightTheme: "nord", uiFontFamily: "Gill Sans" },
  });
  const { page } = app;
  // The same size is set again after the restart; otherwise the two box widths could not be
  // compared.
  await page.setViewportSize({ width: 1600, height: 1200 });
  const boxWidth = ({ page }: { page: Page }) =>
    page.locator("[data-composer] textarea").evaluate((box) => box.clientWidth);
  const normalWidth = await boxWidth(app);
  const { button, select, expectStored } = await openSettings(page, "Appearance");
  // The stored "nord" is a dark theme, so it is not taken as the light one and the selection falls
  // back to "light".
  expect(await select("Light Theme").inputValue()).toBe("light");
  // A font that came from the stored settings is offered too, at the end of the list.
  expect(await select("UI Font").getByRole("option").last().innerText()).toBe("Gill Sans");
  await expectAccessible(page);

  await select("Theme").selectOption("Dark");
  await expectPaint(page, DARK);
  await select("Theme").selectOption("System");
  await select("Dark Theme").selectOption("Nord");
  // The system scheme is still light here, so choosing another dark theme must not show yet. It
  // does once the scheme is switched below.
  await expectPaint(page, LIGHT);
  await select("Light Theme").selectOption("Breeze Light");
  await expectRoot(page, "--color-accent").toBe("#0057ae");
  await page.emulateMedia({ colorScheme: "dark" });
  await expectPaint(page, NORD);

  await select("UI Font").selectOption("Georgia");
  await expectRoot(page, "--ui-font-family").toMatch(/^"georgia"/);
  for (const name of ["UI Font Size", "Terminal Font Size", "Code Editor Font Size"])
    await page.getByRole("slider", { name }).press("ArrowRight");
  // Moving the slider changes nothing by itself: the size stays at 16px until Confirm makes it
  // 17px.
  await expectRoot(page, "font-size").toBe("16px");
  await button("Confirm").first().click();
  await expectRoot(page, "font-size").toBe("17px");
  await button("Confirm").nth(1).click();
  await select("Chat Width").selectOption("Full width");
  await select("Language").selectOption("zh-CN");
  // Although the page already shows the new values, the stored ones are the old ones until Save
  // Settings.
  await expectStored({ fontSize: 16, chatWidth: "normal" });
  await button("Save Settings").click();
  // The labels change language with the save, so English names would no longer find these
  // settings.
  await select("语言（Language）").waitFor();
  expect(app.pageErrors).toEqual([]);

  const next = await app.restart();
  await next.page.setViewportSize({ width: 1600, height: 1200 });
  await next.page.locator("html[lang=zh-CN] [data-composer] textarea").waitFor();
  // The factor of 1.3 tells full width from a difference of a few pixels.
  await expect.poll(() => boxWidth(next)).toBeGreaterThan(normalWidth * 1.3);
  await expectRoot(next.page, "font-size").toBe("17px");
  await expectRoot(next.page, "--ui-font-family").toMatch(/^"georgia"/);
  await next.page.emulateMedia({ colorScheme: "dark" });
  await expectPaint(next.page, NORD);
  await next.page.emulateMedia({ colorScheme: "light" });
  await expectRoot(next.page, "--color-accent").toBe("#0057ae");

  // Takes the computed size of the text itself, which shows that a setting has reached the editor
  // or the terminal and not just the settings page.
  const expectSize = (selector: string) =>
    expect.poll(() => next.page.locator(selector).evaluate((text) => getComputedStyle(text).fontSize));
  await next.page.keyboard.press("Control+Shift+E");
  await next.page.getByRole("treeitem").getByText("a.txt").click();
  await expectSize(".cm-content").toBe("15px");
  await next.page.keyboard.press("Control+Backquote");
  await expectSize(".xterm-rows").toBe("13px");
});

test("a theme is made, edited, exported, deleted and imported again", async () => {
  const bin = tempDir("bin");
  const outside = join(tempDir("themes"), "ocean.json");
  // Stands in for the system's file dialog and answers with the same path whenever it is asked.
  // The file is therefore first the target of the export and later the source of the imports.
  const fileDialog = standInProgram(bin, "zenity", { stdout: `${outside}\n` });
  // The folder goes to the front of PATH, so that this zenity is found before an installed one.
  const app = await openChat({ env: { PATH: `${bin}:${process.env.PATH}` } });
  const { page, dataDir } = app;
  const { button, field, select, save } = await openSettings(page, "Appearance");
  const editor = page.getByRole("dialog");
  const background = editor.locator('[aria-label="App background"]');
  // For saves that succeed: it waits until the editor is gone. A refused save leaves the editor
  // open, so the "#12" case below clicks Save directly.
  async function saveTheme() {
    await button("Save").click();
    await editor.waitFor({ state: "detached" });
  }

  // What is typed before the editor has loaded is the name, in place of the one that nobody has typed.
  await button("Create theme").focus();
  await Promise.all([page.keyboard.press("Enter"), page.keyboard.type("Sea")]);
  await expect.poll(() => field("Name").inputValue()).toBe("Sea");
  await page.keyboard.press("Escape");
  await button("Discard changes").click();

  await button("Create theme").click();
  await expectFocus(field("Name"));
  await clickAgain(page);
  await background.last().fill("#fed");
  // Two inputs share the label. The first shows the short colour typed into the last in its full
  // form: each digit is doubled, so "#fed" reads "#ffeedd".
  expect(await background.first().inputValue()).toBe("#ffeedd");
  await page.emulateMedia({ colorScheme: "dark" });
  // The unsaved colour is previewed on the page, and a change of the system's scheme must not
  // paint over it.
  await expectPaint(page, "#fed");
  // With changes pending, neither a click outside nor Escape closes the editor at once; the
  // question about discarding them comes first.
  await page.mouse.click(5, 5);
  await page.keyboard.press("Escape");
  await button("Discard changes").click();
  await expectPaint(page, DARK);
  await expectFocus(button("Create theme"));

  await button("Create theme").click();
  await background.last().fill("#12");
  await button("Save").click();
  await alert(page, "seeds.app is not a valid color");
  // A colour that does not parse is not previewed, so the page keeps the dark theme's background.
  await expectPaint(page, DARK);
  await background.first().fill("#001122");
  // An author of nothing but spaces counts as none: the exported file has no such key below.
  await field("Author (optional)").fill("  ");
  await editor.getByText("Syntax colors").click();
  await editor.getByLabel("Keyword").fill("#ff8800");
  await expectRoot(page, "--cm-keyword").toBe("#ff8800");
  await expectAccessible(page);
  await saveTheme();
  await expectPaint(page, "#001122");

  // A second fork must not silently take the place of the first.
  await select("Theme").selectOption("Dark");
  await button("Create theme").click();
  // The theme saved above kept its suggested name, "Dark Copy", so the next suggestion gets a
  // number.
  expect(await field("Name").inputValue()).toBe("Dark Copy 2");
  await field("Name").fill("Dark Copy");
  await editor.getByText("Saving replaces your theme of this name.").waitFor();
  await button("Cancel").click();

  await select("Theme").selectOption("Dark Copy");
  await button("Edit theme").click();
  await field("Name").fill("Ocean");
  await editor.getByText("Syntax colors").click();
  // Keyword is the one colour that was overridden, so a single reset button is enabled. A second
  // match would make this click fail.
  await editor.getByRole("button", { name: "Reset to derived value", disabled: false }).click();
  await saveTheme();
  await select("Theme").getByRole("option", { name: "Dark Copy" }).waitFor({ state: "detached" });
  // Renaming moves the theme: the file under the old name must be gone, not left beside the new
  // one.
  expect(themeFiles(dataDir)).toEqual(["ocean.json"]);

  // Twice, before the file dialog has come.
  await button("Export").evaluate(async (exporter: HTMLElement) => {
    exporter.click();
    await Promise.resolve();
    exporter.click();
  });
  const stored = readFileSync(join(dataDir, "themes", "ocean.json"), "utf8");
  await expect.poll(() => readFileSync(outside, "utf8")).toBe(stored);
  expect(Object.keys(JSON.parse(stored))).toEqual(["$schema", "name", "kind", "seeds", "overrides"]);

  // Just the one colour is changed, so nothing else in the file can be the reason for the refusal.
  writeFileSync(outside, stored.replace("#001122", "url(evil)"));
  await button("Import").click();
  await alert(page, "seeds.app is not a valid color");
  // One call for the export, despite its two clicks, and one for the import.
  expect(fileDialog.calls()).toHaveLength(2);
  expect(readFileSync(join(dataDir, "themes", "ocean.json"), "utf8")).toBe(stored);

  await button("Delete").click();
  await page.getByText('Delete theme "Ocean"? This cannot be undone.').waitFor();
  await button("Delete").last().click();
  // Deleting the theme in use returns the page to the dark one.
  await expectPaint(page, DARK);
  expect(themeFiles(dataDir)).toEqual([]);

  writeFileSync(outside, stored);
  await button("Import").click();
  await expectPaint(page, "#001122");
  // Importing applies the theme, but the choice has to be saved to be there after the restart.
  await save();
  expect(app.pageErrors).toEqual([]);

  // One unreadable file in the folder must not keep the other themes from loading.
  writeFileSync(join(dataDir, "themes", "broken.json"), "{");
  const next = await app.restart();
  const again = await openSettings(next.page, "Appearance");
  await expectPaint(next.page, "#001122");
  // The file goes while the application still lists the theme, so its own deletion fails and has
  // to say so.
  rmSync(join(dataDir, "themes", "ocean.json"));
  await again.button("Delete").click();
  await next.page.getByText("This cannot be undone.").waitFor();
  await again.button("Delete").last().click();
  await alert(next.page, "no such file");
});

test("themes come from the gallery and from an address, and what goes wrong is said", async () => {
  const linen = { ...theme("Linen", "light"), author: "mireille", description: "Warm paper, brown ink." };
  // Fourteen entries, of which the site can deliver Linen alone. The files of the thirteen others
  // are not served, so installing one of them ends in a 404.
  const index = [
    { ...linen, theme: linen, file: "themes/linen.json", screenshot: "themes/linen/screenshot.png" },
    ...Array.from({ length: 13 }, (_, n) => ({ name: `Gone ${n}`, kind: "dark", file: `themes/${n}.json` })),
  ];
  const redirect = (location: string) => (response: ServerResponse) =>
    response.writeHead(302, { location }).end();
  // The last two answers never end properly: one sends 300,000 bytes, above the limit of 262,144,
  // and stays open, so it must be refused before it is complete; the other drops the connection
  // after one character.
  const site = await startPublicSite({
    "/index.json": JSON.stringify(index),
    "/themes/linen.json": JSON.stringify(linen),
    "/themes/linen/screenshot.png": (response) =>
      response.setHeader("content-type", "image/png").end(Buffer.from(PIXEL, "base64")),
    "/ferry.json": JSON.stringify(theme("Night Ferry")),
    "/moved": redirect("ferry.json"),
    "/inward": redirect("https://169.254.169.254/"),
    "/endless": (response) => response.write(" ".repeat(300_000)),
    "/broken-off": (response) => response.write("{", () => response.destroy()),
  });
  const { page, dataDir, pageErrors } = await openChat({
    env: { ...site.env, ORU_DESKTOP_THEME_GALLERY_URL: site.origin },
  });
  const { button, field, select } = await openSettings(page, "Appearance");
  const gallery = page.getByRole("dialog");

  await button("Browse gallery").click();
  // Twelve entries are shown at first: Linen and Gone 0 to Gone 10. The focus must land on the
  // first new one, Gone 11.
  await button("Show more (2)").click();
  await expectFocus(button("View Gone 11 details"));
  await gallery.getByRole("button", { name: "Install" }).last().click();
  await alert(page, "theme download failed: 404");
  await expectAccessible(page);
  await button("View Linen details").press("Enter");
  await page.getByRole("img", { name: "Screenshot of Linen" }).waitFor();
  await expectAccessible(page);
  await gallery.getByRole("button", { name: "Install" }).click();
  await expectPaint(page, linen.seeds.app);
  // Escape closes one layer at a time: first the details, with the focus back on the entry, then
  // the gallery.
  await page.keyboard.press("Escape");
  await expectFocus(button("View Linen details"));
  expect(await button("Installed").isDisabled()).toBe(true);
  await page.keyboard.press("Escape");
  expect(await select("Theme").inputValue()).toBe("linen");

  await button("Edit theme").click();
  // With another accent the local copy differs from the gallery's, so Linen can be installed again
  // and the question about replacing it comes up.
  await gallery.getByRole("textbox", { name: "Accent" }).last().fill("#123456");
  await gallery.getByRole("button", { name: "Save" }).click();
  await button("Browse gallery").click();
  await gallery.getByRole("button", { name: "Install" }).first().click();
  await page.getByText("Linen already exists. Replace it?").waitFor();
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  await gallery.waitFor({ state: "hidden" });
  // Leaving the question with Escape counts as no: the edited accent is still in the file.
  expect(readFileSync(join(dataDir, "themes/linen.json"), "utf8")).toContain("#123456");

  const address = field("Theme address");
  // The second case adds a dot to the local host name, which must not get it past the check. In
  // the third the address itself is allowed and its redirect is what gets blocked, so the target
  // of a redirect is checked too.
  for (const [url, message] of [
    ["file:///etc/passwd", "theme URLs must use https, got file:"],
    [site.origin.replace("site.example", "localhost."), "is blocked (local/loopback hostname)"],
    [`${site.origin}/inward`, '"169.254.169.254" is blocked'],
    [`${site.origin}/endless`, "theme file too large (limit 262144 bytes)"],
    [`${site.origin}/broken-off`, `Could not download ${site.origin}/broken-off`],
  ] as const) {
    await address.fill(url);
    await address.press("Enter");
    await alert(page, message);
    // A refused address stays in the field, where it can be corrected.
    expect(await address.inputValue()).toBe(url);
  }
  await expectPaint(page, linen.seeds.app);

  // The spaces around the address are dropped, and the redirect's relative location is resolved
  // against the address that sent it.
  await address.fill(` ${site.origin}/moved `);
  await address.press("Enter");
  await expectPaint(page, theme("Night Ferry").seeds.app);
  await expect.poll(() => address.inputValue()).toBe("");
  // Success also clears away the message of the last failure.
  expect(await page.getByRole("alert").count()).toBe(0);

  site.stop();
  await button("Browse gallery").click();
  await alert(page, `Could not load the gallery: Could not download ${site.origin}/index.json`);
  // Two files for two installed themes: the refused downloads have written nothing.
  expect(themeFiles(dataDir)).toEqual(["linen.json", "night-ferry.json"]);
  expect(pageErrors).toEqual([]);
});
