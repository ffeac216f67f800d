/*
 * Walks through one window from its first conversation to quitting: search, session tabs, palette,
 * branches, application menu, project tabs and context menu. The app is launched once, and each
 * test starts from the tabs, branch and focus that earlier ones left, so none can be moved or run
 * alone without care. Small readers such as sessions and currentProject look at the strips afresh
 * at each call, which lets expect.poll wait for a change. Git is also run from outside on the same
 * repository, to prepare a state or to check what the window did.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { type App, launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { createRepo, git } from "@test/support/git";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";
import { afterEach, beforeAll, expect, test } from "vitest";

// The tests go through one window in their order, as a user would.
const repo = createRepo("harbour");
let app: App;
let page: Page;

/**
 * Returns a function for expect.poll. With no match it gives an empty list instead of waiting, so
 * a caller has to poll.
 */
const texts = (selector: string) => () => page.locator(selector).allInnerTexts();
const projects = texts("[data-strip=projects] [data-tab]");
const sessions = texts("[data-strip=sessions] [data-tab]");
const currentProject = texts("[data-strip=projects] [aria-current]");
const currentSession = texts("[data-strip=sessions] [aria-current]");
const projectTab = (index: number) => page.locator("[data-strip=projects] [data-tab]").nth(index);
const focusedText = () => page.evaluate(() => document.activeElement?.textContent);
const showTechnicalChat = () => page.keyboard.press("Control+Shift+KeyU");

async function chooseInMenu(name: string) {
  await page.getByRole("button", { name: "Application menu" }).click();
  await page.getByRole("menuitem", { name }).click();
}

beforeAll(async () => {
  const home = tempDir("home");
  const engine = installEngine({}, { home });
  // Nine seconds old, so the other conversation is the latest, and its "Found it." is what the
  // window opens with.
  engine.pastSession({
    cwd: repo,
    name: "Ferry times",
    messages: ["When?", "At nine."],
    time: Date.now() - 9000,
  });
  engine.pastSession({ cwd: repo, name: "Lisbon deposit", messages: ["A cent is missing", "Found it."] });
  // The system's folder dialog, answered at once.
  const bin = tempDir("bin");
  // Creates the second project here and prints its path when the app asks for a folder; a later
  // test opens it through the menu.
  standInProgram(bin, "zenity", { stdout: `${createRepo("quotes")}\n` });
  // The directory comes first in PATH, so this zenity is found before an installed one.
  const env = { PATH: `${bin}:${process.env.PATH}` };
  app = await launchApp({ home, workspace: repo, env, settings: { openToHomeOnLaunch: false } });
  page = app.page;
  await page.getByText("Found it.").waitFor();
  await showTechnicalChat();
});
// Looking after each test ties an error to the step that caused it, rather than to the end of the
// whole walk.
afterEach(() => expect(app.pageErrors).toEqual([]));

test("the search leads about the workspace, and the keys cycle through the conversations' tabs", async () => {
  await page.keyboard.press("Control+KeyK");
  await page.getByRole("option", { name: "Pages" }).waitFor();
  expect(await page.getByRole("dialog").innerText()).not.toContain("could not");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Escape");

  // Opens the older conversation as a second tab, in front of the one from the launch.
  await page.locator("[data-sidebar]").getByRole("button", { name: "Ferry times", exact: true }).click();
  await expect.poll(sessions).toEqual(["Ferry times", "Lisbon deposit"]);
  await expect.poll(currentSession).toEqual(["Ferry times"]);
  // With two tabs, the right bracket goes from the first to the second and the left one goes back.
  await page.keyboard.press("Control+BracketRight");
  await expect.poll(currentSession).toEqual(["Lisbon deposit"]);
  await page.keyboard.press("Control+BracketLeft");
  await expect.poll(currentSession).toEqual(["Ferry times"]);
  await page.getByText(/^Oru running \(PID: \d+\)$/).waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // A middle click closes the current tab, and the later tests go on with "Lisbon deposit" alone.
  await page.locator("[data-strip=sessions] [aria-current]").click({ button: "middle" });
  await expect.poll(sessions).toEqual(["Lisbon deposit"]);
});

test("the palette takes the focus over from the search, and the prompt picker has no error to show", async () => {
  await page.keyboard.press("Control+KeyK");
  await page.getByRole("button", { name: "Agent commands" }).click();
  // Being there is not enough: the field must also have the focus, which the closing search could
  // otherwise take with it.
  await page
    .getByPlaceholder(/^Search commands/)
    .and(page.locator(":focus"))
    .waitFor();
  await page.keyboard.press("Escape");

  await page.keyboard.press("Control+Shift+KeyP");
  await page.getByRole("button", { name: "Open Library" }).waitFor();
  // The button above has appeared by now, so the picker has its content and an error would be in
  // sight.
  expect(await page.getByRole("alert").count()).toBe(0);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Control+Shift+KeyP");
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

test("the status bar creates and switches branches, and says why it can't", async () => {
  async function chooseBranch(name: string) {
    await page.getByRole("button", { name: "Project branch" }).click();
    await page.getByRole("menu").getByText(name, { exact: true }).click();
  }
  await chooseBranch("New branch…");
  // Git allows no two dots in a row in a branch name. The refusal must leave the form open with
  // the focus in its field, where the better name is typed next.
  await page.locator("form input:focus").fill("no..good");
  await page.keyboard.press("Enter");
  await page.getByRole("form", { name: "New branch" }).getByRole("alert").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.locator("form input:focus").fill("fix/rounding");
  await page.keyboard.press("Enter");
  // The form is gone and the focus is back on a control that shows the new branch.
  await expect.poll(focusedText).toBe("fix/rounding");

  // An uncommitted change keeps the window from switching. The notice can be dismissed, and git is
  // asked whether the branch really stayed.
  writeFileSync(join(repo, "README.md"), "changed");
  await chooseBranch("main");
  await page.getByRole("contentinfo").getByRole("button", { name: "Dismiss" }).click();
  expect(git(repo, "branch", "--show-current")).toBe("fix/rounding");
  // With the change committed, the same choice now goes through.
  git(repo, "commit", "-am", "Change");
  await chooseBranch("main");
  await page.getByRole("button", { name: "Project branch: main" }).waitFor();

  // The new commit belongs to no branch, so going to main would leave it behind. The window has to
  // notice the detached state by itself, since git was run outside it.
  git(repo, "switch", "--detach");
  git(repo, "commit", "--allow-empty", "-m", "Idea");
  await page.getByRole("button", { name: "Project branch: detached" }).waitFor();
  await chooseBranch("main");
  await page.getByRole("alertdialog", { name: "Leave commits behind?" }).waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  // Enter takes the choice that has the focus, which leads to the form for a new branch and so
  // keeps the commit as "idea".
  await page.keyboard.press("Enter");
  await page.locator("form input:focus").fill("idea");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Project branch: idea" }).waitFor();
});

test("the application menu's choices and accelerators come back from the host", async () => {
  // The arrow opens the menu from the button and puts the focus on its first entry, so Enter
  // chooses it.
  await page.getByRole("button", { name: "Application menu" }).press("ArrowDown");
  await expect.poll(focusedText).toBe("New Session");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Enter");
  await expect.poll(currentSession).toEqual(["New session"]);

  await page.keyboard.press("Control+Shift+KeyN");
  await page.locator('[data-view="settings"]').waitFor();
  // The prepared zenity answers with the path of "quotes", which becomes the current project
  // beside "harbour".
  await chooseInMenu("Open Project...");
  await expect.poll(currentProject).toEqual(["quotes"]);
});

test("project tabs are cycled, moved by pointer and keyboard, and keep their order over a reload", async () => {
  // The tabs are harbour, quotes, and the second is current. Going on from the last wraps round to
  // the first, and going back from there wraps to the last.
  await page.keyboard.press("Control+Shift+BracketRight");
  await expect.poll(currentProject).toEqual(["harbour"]);
  await page.keyboard.press("Control+Shift+BracketLeft");
  await expect.poll(currentProject).toEqual(["quotes"]);

  // Ten pixels from the left edge, the drop falls in front of the first tab.
  await projectTab(1).dragTo(projectTab(0), { targetPosition: { x: 10, y: 10 } });
  await expect.poll(projects).toEqual(["quotes", "harbour"]);
  await projectTab(0).press("Control+Shift+ArrowRight");
  await expect.poll(projects).toEqual(["harbour", "quotes"]);
  // Sent to whatever has the focus, so this also checks that the focus moved along with the tab.
  await page.keyboard.press("Control+Shift+ArrowLeft");
  await expect.poll(projects).toEqual(["quotes", "harbour"]);

  // The wait for the load starts before the click; set up afterwards, it could miss the event.
  await Promise.all([page.waitForEvent("load"), chooseInMenu("Force Reload")]);
  await page.getByRole("button", { name: "Application menu" }).waitFor();
  await showTechnicalChat();
  await expect.poll(projects).toEqual(["quotes", "harbour"]);
});

test("the menu key opens the context menu, and the arrows reach its entries", async () => {
  await projectTab(0).press("ContextMenu");
  await expect.poll(focusedText).toMatch(/^Paste/);
  // The focus starts on Paste. The second ArrowDown wraps from the last entry to the first, and
  // ArrowUp wraps the other way. The patterns are tied to the start of the text only, so whatever
  // follows the label doesn't matter.
  for (const [key, entry] of [
    ["ArrowDown", /^Select All/],
    ["ArrowDown", /^Paste/],
    ["End", /^Select All/],
    ["Home", /^Paste/],
    ["ArrowUp", /^Select All/],
  ] as const) {
    await page.keyboard.press(key);
    expect(await focusedText()).toMatch(entry);
  }
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Escape");
  // Closing the menu returns the focus to the tab it was opened from.
  await expect.poll(focusedText).toBe("quotes");
});

test("the menu quits the application", async () => {
  // The window goes away under the click.
  await chooseInMenu("Quit").catch(() => {});
  // The failed click is ignored above, so the exit code alone decides.
  expect(await app.exited).toBe(0);
});
