/*
 * Exercises the pickers around the composer: models, effort, project, permission mode, the command
 * palette and the review rail. Most steps use the keyboard alone, so the tests depend on where the
 * focus lands after each one and check it before they type on. Frames received by the scripted
 * engine and the properties of its processes show what a choice has really caused. Held replies
 * and held starts open a gap in which the state between choice and effect can be examined.
 */
import { execFileSync } from "node:child_process";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { expectAccessible, expectFocus, folderWith, openChat, whileComposing } from "./open-chat";

/**
 * Resolves when the log shows an error that ends a command sent to a stopped engine.
 */
const untilToldThatEngineStopped = (page: Page) =>
  page
    .getByRole("log")
    .getByText(/^Error: .*not running/)
    .waitFor();

test("a model and its effort are chosen by keyboard, and it leads the list next time", async () => {
  const { page, pageErrors, engine, box, button, highlighted, press, showTechnicalDetails } =
    await openChat();
  await showTechnicalDetails();
  await box.fill("/model");
  await press("Enter");
  const search = page.getByRole("combobox", { name: "Search models…" });
  await expectFocus(search);
  // Read before any key is pressed, so it can be compared with the highlighted row later.
  const last = await page.getByRole("option").last().innerText();
  await expectAccessible(page);
  // These keys belong to the input method. The picker must not move, choose or close because of
  // them, and the dash ends up as search text.
  await whileComposing(page, "-", ["ArrowDown", "Enter", "Escape"]);
  // From the first row, one step up wraps round to the last, which has to be listed under the
  // search for "-" as well.
  await press("ArrowUp");
  await expect.poll(highlighted).toBe(last);
  // The arrows to the left change the effort of the highlighted model. The choice is not made
  // until Enter.
  await press(...Array(7).fill("ArrowLeft"));
  await page.getByText("Thinking effort: off").waitFor();
  await press("Enter");
  await button("Thinking effort: off").waitFor();
  // A single frame also proves that the Enter pressed during the composition chose nothing.
  expect(engine.received("set_model")).toHaveLength(1);
  await search.waitFor({ state: "hidden" });
  await expectFocus(box);

  await press("Control+Shift+M");
  // The model that stood at the bottom is now highlighted as soon as the picker opens.
  await expect.poll(highlighted).toBe(last);
  await press("Escape");
  await expectFocus(box);
  await press("Control+p");
  await expect.poll(() => engine.received("cycle_model")).toHaveLength(1);
  expect(pageErrors).toEqual([]);
});

test("the model picker starts a stopped engine, the effort menu works by keyboard, and a failed command says why", async () => {
  const { page, pageErrors, engine, box, button, press, showTechnicalDetails } = await openChat();
  await showTechnicalDetails();
  await page.evaluate(() => oruDesktop.oru.stop());
  // Once this button is gone, the window has noticed that the engine stopped. Going on earlier
  // could still meet the old state.
  await button(/^Thinking effort/).waitFor({ state: "hidden" });
  await box.fill("/model");
  await press("Enter");
  await page.getByRole("option", { name: /Stub Small/ }).waitFor();
  await expectFocus(page.getByRole("combobox", { name: "Search models…" }));
  await press("Escape");
  await expectFocus(box);

  await button(/^Thinking effort/).press("Enter");
  await expectFocus(page.getByRole("menuitemradio", { name: "off" }));
  await press("Enter");
  await expect.poll(() => engine.received("set_thinking_level")).toMatchObject([{ level: "off" }]);

  await page.evaluate(() => oruDesktop.oru.stop());
  await button(/^Thinking effort/).waitFor({ state: "hidden" });
  // Unlike the model picker, this command does not start the stopped engine again. It has to
  // report the failure in the log.
  await box.fill("/clone");
  await press("Enter");
  await untilToldThatEngineStopped(page);
  expect(pageErrors).toEqual([]);
});

test("without technical details, too, a command gives a sign", async () => {
  const { page, pageErrors, box, button, press } = await openChat();
  await box.fill("/model");
  await press("Enter");
  await expectFocus(page.getByRole("combobox", { name: "Search models…" }));
  await press("Escape");
  await expectFocus(box);
  await button("Select model").waitFor({ state: "hidden" });

  await page.evaluate(() => oruDesktop.oru.stop());
  await box.fill("/compact");
  await press("Enter");
  await untilToldThatEngineStopped(page);
  expect(pageErrors).toEqual([]);
});

test("the project picker opens a folder, and stays open when the dialog is cancelled", async () => {
  const bin = tempDir("bin");
  const zenity = standInProgram(bin, "zenity", { exitCode: 1 });
  const { page, box, button, press } = await openChat({ env: { PATH: `${bin}:${process.env.PATH}` } });
  // The project picker is the next stop after the send button, so Tab reaches it and Enter opens
  // it.
  await button("Send message").focus();
  await press("Tab", "Enter");
  await expectFocus(page.getByRole("menuitemradio", { name: /No project/ }));
  // The last row is the one that opens the folder dialog.
  await press("End", "Enter");
  await expect.poll(zenity.calls).toHaveLength(1);
  zenity.answerWith({ stdout: `${tempDir("harbour")}\n` });
  // Until the first dialog is gone there is no second one.
  const askAgain = async () => {
    await press("Enter");
    return zenity.calls();
  };
  // Each poll presses Enter again, and the half second between them leaves the first dialog time
  // to go away and the second time to be counted.
  await expect.poll(askAgain, { interval: 500 }).toHaveLength(2);
  await button("harbour").waitFor();
  await expectFocus(box);
});

test("the first message begins a conversation in the project that is chosen for it", async () => {
  const bin = tempDir("bin");
  const zenity = standInProgram(bin, "zenity");
  const harbour = tempDir("harbour");
  const { page, box, button, press, engine, expectText } = await openChat({
    env: { PATH: `${bin}:${process.env.PATH}` },
  });
  // The chosen project already has a conversation, so the test can tell a new one from a continued
  // one.
  engine.pastSession({ cwd: harbour, messages: ["Old question", "Old answer"] });
  await box.fill("New question");
  await button("Send message").focus();
  await press("Tab", "Enter", "End", "Enter");
  zenity.answerWith({ stdout: `${harbour}\n` });
  await button("harbour").waitFor();
  await expectText("New question");
  await expectFocus(box);
  await press("Enter");
  const thread = page.getByRole("log");
  await thread.getByText("You said: New question").waitFor();
  // Looked up after the new answer has appeared, when the thread is sure to be on show.
  expect(await thread.getByText("Old question").count()).toBe(0);
  // The newest process must run in the chosen folder, not in the one the window was opened with.
  expect(engine.processes().at(-1)?.cwd).toBe(harbour);
});

test("the permission menu stays open until the engine has restarted in the new mode", async () => {
  const { page, box, engine, button, press, expectText } = await openChat();
  // The engine is already running, so this holds up the next start, the one that the change of
  // mode will cause.
  engine.script({ start: { hold: "start" } });
  await press("Tab", "Enter");
  await expectFocus(page.getByRole("menuitemradio").first());
  // Whoever only had a look writes on, and chooses nothing by it.
  await page.keyboard.type("the tests fail");
  await expectText("the tests fail");
  // The typed text contains spaces, which would activate a focused menu row. The unchanged button
  // shows that no mode was picked.
  await button("Ask before edits").waitFor();
  await page.getByRole("menu").waitFor({ state: "hidden" });
  await expectFocus(box);
  await press("Tab", "Enter");
  await expectFocus(page.getByRole("menuitemradio").first());
  await press("End", "Enter");
  // The new mode is marked at once, but the rows stay locked until the engine has started.
  await page.getByRole("menuitemradio", { name: "Trusted", checked: true, disabled: true }).waitFor();
  engine.release("start");
  await page.getByRole("menu").waitFor({ state: "hidden" });
  await expectFocus(button("Trusted"));
  // The engine gets its mode from the environment when it is started, which is why a change needs
  // a new process.
  expect(engine.processes().at(-1)?.env.ORU_DESKTOP_PERMISSION_MODE).toBe("trusted");
});

test("the palette inserts a command at the caret, hands over to the model picker and opens files", async () => {
  const { page, box, highlighted, expectText, press, showTechnicalDetails } = await openChat({
    project: folderWith({ "docs/harbour.md": "" }),
    script: { commands: [{ name: "weekly", source: "prompt" }] },
  });
  const field = page.getByRole("dialog").getByRole("combobox", { name: /Search commands/ });
  // Waits for the focus before typing, because earlier letters would land in the draft. The
  // expected row has to be highlighted before the caller presses a key that acts on it.
  async function search(query: string, row: string) {
    await press("Control+Shift+K");
    await expectFocus(field);
    await page.keyboard.type(query);
    await expect.poll(highlighted).toContain(row);
  }

  await page.keyboard.type("draft ");
  await showTechnicalDetails();
  // The space in front must not spoil the search.
  await search(" /week", "weekly");
  await expectAccessible(page);
  // Adds the "l" to make "/weekl". Enter and Escape are part of the composition, so the palette
  // stays open with nothing chosen until Tab.
  await whileComposing(page, "l", ["Enter", "Escape"]);
  await press("Tab");
  await expectText("draft /weekly ");
  await expectFocus(box);

  await search("/model", "/model");
  await press("Enter");
  await expectFocus(page.getByRole("combobox", { name: "Search models…" }));
  await press("Escape");
  // Handing over to the model picker must neither add "/model" to the draft nor remove anything
  // from it.
  await expectText("draft /weekly ");

  const diffToggle = page.getByRole("button", { name: /^Diff viewer/ });
  await diffToggle.click();
  await search("harbour", "docs/harbour.md");
  await press("Enter");
  // The diff viewer was toggled before the search, so an unpressed toggle now shows that opening
  // the file has changed the view.
  await expect.poll(() => diffToggle.getAttribute("aria-pressed")).toBe("false");
});

test("the palette finds a session by its words, and the draft and the focus come along", async () => {
  const { page, engine, box, project, highlighted, expectText, press } = await openChat();
  engine.pastSession({ cwd: project, name: "Harbour fees", messages: ["How much?", "Twelve a night"] });
  await page.keyboard.type("my draft");
  await press("Control+Shift+K");
  // Neither the order nor the full length of the words matters: "fee harb" has to find "Harbour
  // fees".
  await page.getByRole("combobox", { name: /Search commands/ }).fill("fee harb");
  await expect.poll(highlighted).toContain("Harbour fees");
  await press("Enter");
  await page.getByRole("log").getByText("Twelve a night").waitFor();
  await expectFocus(box);
  await expectText("my draft");
});

test.each([
  ["the palette", "Control+Shift+K"],
  ["the composer", "/"],
])("%s keeps the command that is marked, when the engine's own come in above it", async (_where, key) => {
  // The engine's command list is held back, so the popup first opens with the app's own commands.
  const { page, engine, highlighted, press } = await openChat({
    script: {
      commands: [{ name: "skill:tide-tables", source: "skill" }],
      replies: { get_commands: { hold: "commands" } },
    },
  });
  await press(key);
  await expect.poll(highlighted).toContain("/compact");
  await press("ArrowDown");
  await expect.poll(highlighted).toContain("/model");
  engine.release("commands");
  await page.getByRole("option", { name: /tide-tables/ }).waitFor();
  // The new row pushes "/compact" to second place and "/model" to third. A mark kept by its
  // position would now be on "/compact".
  expect(await highlighted()).toContain("/model");

  // Opened again, it begins with the first.
  for (const again of ["Escape", "Backspace", key]) await press(again);
  // The Backspace removes the slash that the composer case leaves in the box. In the palette case
  // the draft is empty and nothing happens.
  await expect.poll(highlighted).toContain("tide-tables");
});

test("the review rail lists what the turn has changed", async () => {
  const project = folderWith(Object.fromEntries([..."abcdefghij"].map((name) => [`${name}.txt`, name])));
  // The fresh repository has no commit, so all ten files count as new.
  execFileSync("git", ["init", "--quiet", project]);
  const write = { path: "0.txt", content: "new" };
  const { page, box, showTechnicalDetails } = await openChat({
    project,
    settings: { permissionMode: "trusted" },
    script: { turns: [{ steps: [{ tool: { name: "write", args: write, write } }] }] },
  });
  await showTechnicalDetails();
  const rail = page.getByRole("complementary", { name: "Review" });
  // The rail shows eight files and counts the rest: ten files leave two, and the written one makes
  // it eleven, which leaves three.
  await rail.getByText("+2 more").waitFor();
  await box.fill("write it");
  await box.press("Enter");
  await rail.getByText("+3 more").waitFor();
  // The new file sorts to the front as "0.txt" and pushes "h.txt" out of the eight visible rows.
  expect(await rail.getByRole("button", { name: /^NEW/ }).allTextContents()).toEqual(
    [..."0abcdefg"].map((name) => `NEW${name}.txt`),
  );

  await page.keyboard.press("Control+g");
  await expect.poll(() => rail.count()).toBe(0);
  await page.keyboard.press("Control+g");
  const reviewButton = page.getByRole("button", { name: "Review panel" });
  // The second Control+g has opened the rail again, so the first click closes it and the second
  // opens it.
  for (const count of [0, 1]) {
    await reviewButton.click();
    await expect.poll(() => rail.count()).toBe(count);
    expect(await reviewButton.getAttribute("aria-pressed")).toBe(String(count === 1));
  }
});
