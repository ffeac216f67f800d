/*
 * Tests the frame around the content: welcome screen, home, sidebar, workspace switcher and agent
 * runs, largely by keyboard. `prepare` sets up a home folder, a scripted engine and a folder
 * picker, and its `launch` starts the application on them. The engine's log tells what has really
 * been sent, and its holds keep a turn in a chosen state until the test releases it. Where the
 * focus goes after a step is often the very point, and later key presses rely on it.
 */
import { mkdirSync } from "node:fs";
import { delimiter, join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";

/**
 * Returns a function, so that `expect.poll` can call it repeatedly. `shownView(page)()` reads the
 * view a single time.
 */
const shownView = (page: Page) => () => page.locator("[data-view]:visible").getAttribute("data-view");
/**
 * Playwright ignores `exact` for a regular expression, so those names may match just the start of
 * a label.
 */
const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole("button", { name, exact: true });
/**
 * Polls, because the focus often moves a moment after the action that causes it.
 */
const expectFocusOn = (control: Locator) =>
  expect.poll(() => control.evaluate((element) => element === document.activeElement)).toBe(true);
async function startConversation(page: Page) {
  await page.locator("[data-view]:visible").waitFor();
  await button(page, "New conversation").press("Enter");
}
/**
 * Found by its place and role, since its label changes with the workspace.
 */
const switchButton = (page: Page) => page.locator("[data-sidebar] > [aria-haspopup=dialog]");

/** A home folder with the stand-in engine and two project folders, and a folder picker that answers as told. */
function prepare(script?: EngineScript) {
  const [home, bin] = [tempDir("home"), tempDir("bin")];
  const [shop, blog] = [join(home, "shop"), join(home, "blog")];
  for (const folder of [shop, blog]) mkdirSync(folder);
  const engine = installEngine(script, { home });
  // Answers with the blog folder unless a test says otherwise.
  const picker = standInProgram(bin, "zenity", { stdout: blog });
  const launch = (workspace?: string) =>
    launchApp({ home, workspace, env: { PATH: bin + delimiter + process.env.PATH } });
  return { shop, blog, engine, picker, launch };
}

test("from the welcome screen to a first conversation", async () => {
  const { blog, engine, picker, launch } = prepare();
  const { page, pageErrors } = await launch();
  await button(page, "Create an account").press("Enter");
  await page.getByRole("dialog", { name: "Connect to Morlex" }).waitFor();
  await page.keyboard.press("Escape");
  await expectFocusOn(button(page, "Create an account"));

  // Zenity reports a cancelled dialog with 1, so 2 is a real failure and has to be shown.
  picker.answerWith({ exitCode: 2 });
  await page.getByText("Work with a folder on this device").click();
  await button(page, "Open a folder…").press("Enter");
  await page.getByText("Could not open this project. Please try again.").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  picker.answerWith({ stdout: blog });
  // Enter goes to whatever has the focus, so the button must have got it back after the failure.
  await expectFocusOn(button(page, "Open a folder…"));
  await page.keyboard.press("Enter");
  await expect.poll(shownView(page)).toBe("project");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  await startConversation(page);
  const request = page.getByRole("textbox", { name: "Your message" });
  await expectFocusOn(request);
  // Blank text must not start a conversation. The list of prompts below confirms it: it has to
  // hold exactly the one that follows.
  await request.fill(" \n");
  await request.press("Control+Enter");
  expect(await button(page, "Start conversation").isDisabled()).toBe(true);
  await request.fill("Fix the feed");
  await request.press("Control+Enter");
  await expect.poll(shownView(page)).toBe("chat");
  await expect.poll(() => engine.received("prompt")).toMatchObject([{ message: "Fix the feed" }]);
  await button(page.locator("[data-sidebar]"), "Fix the feed").waitFor();
  await expectFocusOn(page.locator("[data-composer] textarea"));
  await startConversation(page);
  // Also from within a chat, a new conversation puts the focus into the request field.
  await expectFocusOn(request);
  expect(pageErrors).toEqual([]);
});

test("a first question that finds no engine is kept, and the page says how to get one", async () => {
  // No engine is installed for this launch, unlike in the tests that use `prepare`.
  const { page } = await launchApp({ workspace: tempDir("shop") });
  await startConversation(page);
  await page.getByRole("textbox", { name: "Your message" }).fill("Fix the feed");
  await button(page, "Start conversation").click();
  await page.getByText("Install Oru with:").waitFor();
  // The question ends up in the chat's message box, so it needn't be typed again.
  await expect.poll(() => page.locator("[data-composer] textarea").inputValue()).toBe("Fix the feed");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
});

test("home and sidebar offer the latest conversations, and one of another folder opens its workspace", async () => {
  const { shop, blog, engine, launch } = prepare();
  // Later days make later conversations: "Shop 5" is the newest of its folder, and the blog post
  // of the 6th is newer still.
  for (const day of [1, 2, 3, 4, 5])
    engine.pastSession({ cwd: shop, messages: [`Shop ${day}`, "Yes"], time: Date.UTC(2026, 0, day) });
  engine.pastSession({ cwd: blog, messages: ["Blog post", "Yes"], time: Date.UTC(2026, 0, 6) });
  const { page } = await launch(shop);
  const titles = (region: string) => () => page.locator(`${region} section .row .name`).allInnerTexts();
  // The sidebar keeps to the current folder and to the latest four, which leaves out "Shop 1".
  await expect.poll(titles("[data-sidebar]")).toEqual(["Shop 5", "Shop 4", "Shop 3", "Shop 2"]);
  await startConversation(page);
  // Home has four as well, but from both folders: the blog post takes the place of "Shop 2".
  // Sorting leaves their order on the page out of the check.
  await expect
    .poll(async () => (await titles("[data-view=home]")()).sort())
    .toEqual(["Blog post", "Shop 3", "Shop 4", "Shop 5"]);

  await button(page, /^Blog post/).click();
  await expect.poll(shownView(page)).toBe("chat");
  await expect.poll(titles("[data-sidebar]")).toEqual(["Blog post"]);
  await expect.poll(() => switchButton(page).innerText()).toContain("blog");
});

test("the switcher adds, finds, switches, renames and removes workspaces by keyboard", async () => {
  const { shop, launch } = prepare();
  const { page, pageErrors } = await launch(shop);
  const switcher = page.getByRole("dialog", { name: "Workspace or folder" });
  async function openSwitcher() {
    await switchButton(page).press("Enter");
    await expectFocusOn(switcher.getByRole("textbox"));
    // Waits for the list, so that what is typed next has something to search.
    await button(switcher, /^Personal/).waitFor();
  }
  async function expectShown(name: string) {
    // The switcher must be gone before the focus is checked, and the focus has to return to the
    // button that opened it.
    await switcher.waitFor({ state: "detached" });
    await expect.poll(() => switchButton(page).locator("strong").innerText()).toBe(name);
    await expectFocusOn(switchButton(page));
  }

  await openSwitcher();
  expect(await switcher.getByRole("alert").count()).toBe(0);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await button(switcher, "Open a folder…").press("Enter");
  await expectShown("blog");

  await openSwitcher();
  // Matches the folder's path as well as the name, in either case. The line break is the Enter
  // that takes the match.
  await page.keyboard.type("/SHOP\n");
  await expectShown("shop");

  await openSwitcher();
  await button(switcher, "Workspace options").press("Enter");
  await expectFocusOn(page.getByRole("menuitem", { name: "Rename workspace" }));
  await page.keyboard.press("Enter");
  await expectFocusOn(page.getByRole("textbox", { name: "Workspace name" }));
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  // Typing replaces the old name without deleting it first, and the spaces around the new one are
  // dropped.
  await page.keyboard.type(" Corner shop \n");
  await expectShown("Corner shop");

  await openSwitcher();
  await button(switcher, /^Personal/).press("Enter");
  await expectShown("Personal");
  // Choosing "Personal" changes what is shown, while the active workspace stays the one before.
  expect(await page.evaluate(() => oruDesktop.workspace.getActive())).toMatchObject({ name: "Corner shop" });

  await openSwitcher();
  await page.keyboard.type("corner\n");
  await expectShown("Corner shop");
  await openSwitcher();
  await button(switcher, "Workspace options").press("Enter");
  await page.getByRole("menuitem", { name: "Remove workspace" }).press("Enter");
  await button(page, "Remove").press("Enter");
  // After the current workspace is removed, the remaining one takes its place.
  await expectShown("blog");
  expect(pageErrors).toEqual([]);
});

test("a chosen workspace shows its home, also when its last conversation has been loaded", async () => {
  const { shop, blog, engine, launch, picker } = prepare();
  for (const cwd of [shop, blog]) engine.pastSession({ cwd, messages: ["Where were we?", "Here"] });
  const { page } = await launch(shop);
  // A request for messages is the sign that a workspace's last conversation is being loaded.
  const loaded = () => engine.received("get_messages").length;
  async function expectHomeOf(name: string, loadedBefore: number) {
    await expect.poll(() => switchButton(page).locator("strong").innerText()).toBe(name);
    await expect.poll(loaded).toBeGreaterThan(loadedBefore);
    // Read once, and after the load has been requested. Polling, or looking sooner, could catch
    // the home just before a chat replaced it.
    expect(await shownView(page)()).toBe("project");
  }
  // The first load has to be counted before the baseline is taken, or it could pass for that of
  // the next workspace.
  await expect.poll(loaded).toBeGreaterThan(0);

  picker.answerWith({ stdout: blog });
  let before = loaded();
  await switchButton(page).click();
  await button(page, "Open a folder…").click();
  await expectHomeOf("blog", before);

  before = loaded();
  await switchButton(page).click();
  await button(page.getByRole("dialog"), /^shop/).click();
  await expectHomeOf("shop", before);

  before = loaded();
  // The third way to a workspace, after the folder picker and the switcher, is the search.
  await page.keyboard.press("Control+Shift+K");
  await page.getByRole("option", { name: /^blog/ }).click();
  await expectHomeOf("blog", before);
});

test("the composer takes no focus along when another workspace's home takes the chat's place", async () => {
  const { shop, blog, engine, launch } = prepare();
  engine.pastSession({ cwd: shop, messages: ["Where were we?", "Here"] });
  const { page } = await launch(shop);
  // Made through the bridge, behind the page's back, so the list shows it after the reload.
  await page.evaluate((folder) => oruDesktop.workspace.create("blog", folder), blog);
  await page.reload();
  await button(page.locator("[data-sidebar]"), "Where were we?").press("Enter");
  await expectFocusOn(page.locator("[data-composer] textarea"));

  await switchButton(page).press("Enter");
  await button(page.getByRole("dialog"), /^blog/).press("Enter");
  await expect.poll(shownView(page)).toBe("project");
  // The message box had the focus before the switch. Now that its view is gone, the focus belongs
  // to the button that was used.
  await expectFocusOn(switchButton(page));
});

test("a double click on the technical details only shows them, though a button comes up below the pointer", async () => {
  const { shop, engine, launch } = prepare();
  engine.pastSession({ cwd: shop, messages: ["Where were we?", "Here"] });
  const { page } = await launch(shop);
  // With this many workspaces and this window size, the button for a new session comes up where
  // the pointer is. Changing either may move it, which the check of `isBelow` would report.
  for (const name of ["atlas", "blog", "ledger", "quotes", "recipes"])
    await page.evaluate((args) => oruDesktop.workspace.create(...args), [name, tempDir(name)] as const);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.reload();
  await button(page.locator("[data-sidebar]"), "Where were we?").click();
  const details = button(page, "Technical details");
  // Measured before the double click, as the layout is a different one afterwards.
  const { x, y, width, height } = (await details.boundingBox())!;
  await details.dblclick();

  const newSession = button(page, "New session in this project");
  const place = [x + width / 2, y + height / 2] as const;
  // The topmost element at the point may be an icon or a label within the button, hence
  // `contains`.
  const isBelow = (control: Element, [left, top]: typeof place) =>
    control.contains(document.elementFromPoint(left, top));
  expect(await newSession.evaluate(isBelow, place)).toBe(true);
  const tabs = page.locator("[data-strip=sessions] [data-tab]");
  // A single tab means that the second click didn't start a session.
  expect(await tabs.allInnerTexts()).toEqual(["Where were we?"]);
  // Clicked on purpose, the same button does add one, so the check above wasn't passing on a dead
  // button.
  await newSession.click();
  await expect.poll(() => tabs.count()).toBe(2);
});

test("agent runs follow a task in the background and lead back to it", async () => {
  // The hold keeps the turn running until "stock" is released, which leaves time to find the task
  // at work in another view.
  const { shop, engine, launch } = prepare({ turns: [{ steps: [{ say: "Counting" }, { hold: "stock" }] }] });
  const { page, pageErrors } = await launch(shop);
  async function openRuns() {
    await button(page, "Settings").click();
    await button(page, "Tools & diagnostics").click();
    await button(page, "Agent runs").click();
  }
  await startConversation(page);
  await page.getByRole("textbox", { name: "Your message" }).fill("Count the stock");
  await button(page, "Start conversation").click();
  await expect.poll(shownView(page)).toBe("chat");
  await openRuns();

  const task = page.getByRole("listitem").filter({ hasText: "Count the stock" });
  await task.getByRole("img", { name: "Oru is working" }).waitFor();
  engine.release("stock");
  await task.getByText("shop · Reply ready to review").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // Opening the details moves the focus to the way back, and the task must still be listed there.
  await button(page, "Workflow runs & session details").press("Enter");
  await expectFocusOn(button(page, "Back to work"));
  await page.getByText("No workflow runs yet.").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await button(task, "Review").click();
  await expect.poll(shownView(page)).toBe("diff");

  await openRuns();
  // The buttons follow on one another, and the last leads into the task's own conversation.
  for (const name of ["Workflow runs & session details", "Open all workflows", "Count the stock"])
    await button(page, name).click();
  await expect.poll(shownView(page)).toBe("chat");
  expect(pageErrors).toEqual([]);
});

test("a question of another conversation marks its row, and leads there from the calm chat and the review rail", async () => {
  const question = { dialog: { method: "confirm", title: "Delete the old prices?" } } as const;
  // "thought" delays the question until the other conversation is open. "end" isn't released, so
  // the turn is still running after the answer.
  const { shop, engine, launch } = prepare({
    turns: [{ steps: [{ hold: "thought" }, question, { hold: "end" }] }],
  });
  // Must reach over nothing.
  const prices = `Prices${" of last year".repeat(12)}`;
  // The first title has 6 + 12 × 13 = 162 characters, which puts row, pill and rail to the test
  // with a label that can't fit.
  for (const title of [prices, "Stock"])
    engine.pastSession({ cwd: shop, name: title, messages: [title, `${title} done`] });
  const { page, pageErrors } = await launch(shop);
  const sidebar = page.locator("[data-sidebar]");
  const open = async (title: string) => {
    await button(sidebar, title).click();
    await page.getByRole("log").getByText(`${title} done`).waitFor();
  };
  await open(prices);
  await page.locator("[data-composer] textarea").fill("Clean up");
  await page.keyboard.press("Enter");
  // The engine must have the prompt before the test leaves the conversation.
  await expect.poll(() => engine.received("prompt")).toHaveLength(1);
  await open("Stock");
  engine.release("thought");
  const mark = sidebar
    .getByRole("button", { name: prices })
    .getByRole("img", { name: "Oru is waiting for approval" });
  await mark.waitFor();
  const pill = page.getByRole("button", { name: `${prices} Needs your decision` });
  await pill.waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  await button(page, "Technical details").click();
  const rail = page.getByRole("complementary", { name: "Review" });
  await rail.getByRole("heading", { name: "Pending Approvals 1" }).waitFor();
  await button(rail, prices).waitFor();
  await pill.click();
  const dialog = page.getByRole("dialog").filter({ hasText: "Delete the old prices?" });
  await dialog.getByRole("button", { name: "Confirm" }).click();
  // The turn goes on, but needs nobody.
  await rail.getByText("No approval requests waiting.").waitFor();
  // Back in the other conversation, where mark and pill would show again if the running turn alone
  // were enough to raise them.
  await open("Stock");
  await expect.poll(() => mark.count()).toBe(0);
  expect(await pill.count()).toBe(0);
  expect(pageErrors).toEqual([]);
});

test("the sidebar is as wide as its edge was dragged, within bounds, also after a restart", async () => {
  const { shop, launch } = prepare();
  const app = await launch(shop);
  const widthIn = async (page: Page) => (await page.locator("[data-sidebar]").boundingBox())?.width;
  const stored = () => app.page.evaluate(async () => (await oruDesktop.settings.getAll()).sidebarWidth);
  await app.page.setViewportSize({ width: 1400, height: 800 });
  // Until it has been dragged, the sidebar takes its width from the window: 320 at 1400, 256 at
  // 1280.
  await expect.poll(() => widthIn(app.page)).toBe(320);
  await app.page.setViewportSize({ width: 1280, height: 800 });
  await expect.poll(() => widthIn(app.page)).toBe(256);

  // Where the edge is now. The next drag has to start there, or the pointer would miss it.
  let edge = 256;
  // Pointer position and resulting width: 100 is held at 240, 900 at 560, and 410 lies between the
  // bounds and is taken as it is.
  for (const [to, width] of [
    [100, 240],
    [900, 560],
    [410, 410],
  ] as const) {
    await app.page.mouse.move(edge, 400);
    await app.page.mouse.down();
    await app.page.mouse.move(to, 400, { steps: 3 });
    // The width follows the pointer while the button is still down; the stored value is checked
    // after its release.
    await expect.poll(() => widthIn(app.page)).toBe(width);
    await app.page.mouse.up();
    await expect.poll(stored).toBe(width);
    edge = width;
  }
  const { page } = await app.restart();
  await expect.poll(() => widthIn(page)).toBe(410);
  // The main column keeps its room.
  await page.setViewportSize({ width: 800, height: 600 });
  // The stored 410 would leave too little beside it in a window of 800, so the sidebar shrinks to
  // its minimum.
  await expect.poll(() => widthIn(page)).toBe(240);
});

test("in a narrow window the sidebar keeps the focus until Escape or a navigation closes it", async () => {
  const { shop, engine, launch } = prepare();
  const titles = ["Prices", "Stock"];
  for (const title of titles) engine.pastSession({ cwd: shop, messages: [title, `${title} done`] });
  const { page } = await launch(shop);
  await startConversation(page);
  const request = page.getByRole("textbox", { name: "Your message" });
  await expectFocusOn(request);
  await page.setViewportSize({ width: 640, height: 600 });
  // Whoever enlarges the page while writing goes on writing.
  await button(page, "Show sidebar").waitFor();
  await expectFocusOn(request);
  const sidebar = page.getByRole("dialog", { name: "Workspace navigation" });
  await button(page, "Show sidebar").press("Enter");
  await expectFocusOn(button(sidebar, "Hide sidebar"));
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  const firstStop = sidebar.getByRole("button").first();
  // The focus goes round within the open sidebar: back from the first button to "Settings", the
  // last, and forward to the first again.
  await firstStop.press("Shift+Tab");
  await expectFocusOn(button(sidebar, "Settings"));
  await page.keyboard.press("Tab");
  await expectFocusOn(firstStop);

  await switchButton(page).press("Enter");
  await expectFocusOn(page.getByPlaceholder("Find a workspace or folder…"));
  // One Escape closes one layer: first the switcher, with the sidebar still open, then the sidebar
  // itself.
  await page.keyboard.press("Escape");
  await expectFocusOn(switchButton(page));
  await page.keyboard.press("Escape");
  await expectFocusOn(button(page, "Show sidebar"));

  // Opens the sidebar again, since its button has just got the focus back.
  await page.keyboard.press("Enter");
  await button(sidebar, "Pages").press("Enter");
  await expectFocusOn(button(page, "Show sidebar"));
  expect(await shownView(page)()).toBe("project");

  // The second one changes no view.
  for (const title of titles) {
    await button(page, "Show sidebar").click();
    await button(sidebar, title).click();
    await page.getByText(`${title} done`).waitFor();
    await sidebar.waitFor({ state: "detached" });
  }

  await button(page, "Show sidebar").click();
  await button(sidebar, "Application menu").click();
  await page.getByRole("menuitem", { name: "New Workspace" }).click();
  await expect.poll(shownView(page)).toBe("settings");
});
