/*
 * Drives a real chat window through openChat and checks what an interruption does to a running
 * turn, the focus and the text being written. The engine is scripted, so a turn can be held open
 * for as long as a test needs it, and the "abort" frames the engine has received show whether the
 * turn was stopped. Checks that nothing was aborted come after a visible sign that the window has
 * gone on. What happens at the engine or in the page after a key press is polled, because it
 * arrives later than the press returns.
 */
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createRepo } from "@test/support/git";
import { expect, test } from "vitest";
import { clickAgain, expectFocus, openChat } from "./open-chat";

/**
 * Says "Working" and then waits at a hold that no test here releases, so the turn lasts until it
 * is aborted.
 */
const SLOW_TURN = { turns: [{ steps: [{ say: "Working" }, { hold: "end" }] }] };

test("Escape closes each picker and leaves the turn running", async () => {
  const { page, engine, box, button, press, showTechnicalDetails } = await openChat({ script: SLOW_TURN });
  await showTechnicalDetails();
  await box.fill("go");
  await box.press("Enter");
  await button("Stop generating").waitFor();

  // The slash comes last because it stays in the box once its list is closed, and the typing after
  // the loop continues behind it.
  const openers = [
    () => page.locator("[data-composer]").getByRole("button", { name: /^Ask/ }).press("Enter"),
    () => page.locator("[data-permission-selector]").press("Enter"),
    () => button(/^Thinking effort/).press("Enter"),
    () => press("Control+Shift+M"),
    () => press("Control+Shift+K"),
    () => box.fill("/"),
  ];
  // Some pickers are menus and others are list boxes, so one locator covers both roles.
  const popup = page.getByRole("menu").or(page.getByRole("listbox"));
  for (const open of openers) {
    await open();
    await popup.waitFor();
    await press("Escape");
    await popup.waitFor({ state: "hidden" });
    // A browser falls back to the body when the focused element disappears. Anything else means
    // that the closing picker has handed the focus on.
    await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).not.toBe("BODY");
  }
  // Nothing is clicked first: the letters reach the composer because the last picker gave the
  // focus back. The line break presses Enter, and the message is queued because the turn is still
  // running.
  await page.keyboard.type(" on\n");
  await page.getByText("1 queued item waiting for the active session.").waitFor();
  expect(engine.received("abort")).toEqual([]);
});

test("Escape stops the turn in the chat, and leaves it running where another view hides it", async () => {
  const { page, engine, box, button, press } = await openChat({ script: SLOW_TURN });
  await box.fill("go");
  await press("Enter");
  await button("Stop generating").waitFor();
  const sidebar = page.locator("[data-sidebar]");
  for (const view of ["Settings", "Pages"]) {
    await sidebar.getByRole("button", { name: view, exact: true }).click();
    // Escape has to be pressed after the chat is hidden. Pressed sooner, it would still reach the
    // chat and stop the turn.
    await box.waitFor({ state: "hidden" });
    await press("Escape");
  }
  // The session is listed under its first prompt, "go". The stop button behind it shows that the
  // turn has outlived both Escapes.
  await sidebar.getByRole("button", { name: "go", exact: true }).click();
  await button("Stop generating").waitFor();
  expect(engine.received("abort")).toEqual([]);
  await press("Escape");
  await expect.poll(() => engine.received("abort")).toHaveLength(1);
});

test("the rest of a double click on Send leaves the turn running, and clicking on stops it", async () => {
  const { page, engine, box, button } = await openChat({ script: SLOW_TURN });
  await box.fill("go");
  await box.press("Enter");
  await page.getByText("Working").waitFor();
  // clickAgain presses the mouse without moving it, so the pointer has to be on the button
  // already.
  await button("Stop generating").hover();
  await clickAgain(page);
  expect(engine.received("abort")).toEqual([]);
  // A click count of 2 passes for the rest of a double click and is ignored. A count of 3 means
  // the user goes on clicking, and that stops the turn.
  await clickAgain(page, 3);
  await expect.poll(() => engine.received("abort")).toHaveLength(1);
});

test("the focus comes back after a question that the first prompt raised, and goes nowhere if nothing had it", async () => {
  const { page, box, button, press } = await openChat({
    script: { turns: [{ steps: [{ dialog: { method: "confirm", title: "Go on?" } }, { say: "Done" }] }] },
  });
  // The suggestion disappears with the running engine, so waiting for that makes sure that the
  // next prompt is the one that has to start it.
  await page.evaluate(() => oruDesktop.oru.stop());
  await page.getByText("Run the test suite").waitFor({ state: "hidden" });
  await page.keyboard.type("ask me\n");
  await page.getByText("Go on?").waitFor();
  // Escape hides the question without answering it, which is why a button can bring it back below.
  await press("Escape");
  await expectFocus(box);

  await page.getByRole("button", { name: /is waiting for an answer/ }).click();
  await button("Confirm").click();
  await page.getByText("Done").first().waitFor();
  await box.fill("ask again");
  await press("Enter");
  // Takes the focus away before the question is answered, so there is no earlier field to return
  // to and the body must keep it.
  await box.blur();
  await button("Confirm").click();
  // The script's single turn serves both prompts, so the log holds one "Done" for each of them.
  await expect.poll(() => page.getByRole("log").getByText("Done").count()).toBe(2);
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe("BODY");
});

test("a mode that could not be saved stays unchecked, and a broken repository is said to be so", async () => {
  const project = createRepo();
  // Git cannot read this index, and the tooltip is expected to pass on a reason that mentions it.
  writeFileSync(join(project, ".git/index"), "not an index");
  const { page, dataDir, press, showTechnicalDetails } = await openChat({ project });
  await showTechnicalDetails();
  expect(await page.getByText("Git status unavailable").getAttribute("data-tooltip")).toContain("index");

  const settings = join(dataDir, "settings.json");
  rmSync(settings);
  // A folder with something in it now stands where the file belongs, so a file can be neither
  // written nor renamed onto that path.
  mkdirSync(join(settings, "in-the-way"), { recursive: true });
  await page.locator("[data-permission-selector]").press("Enter");
  const trusted = page.getByRole("menuitemradio", { name: /^Trusted/ });
  await trusted.click();
  // Waiting for an enabled row makes sure the attempt to save is over. The old mode must then
  // still be the checked one.
  await page
    .getByRole("menuitemradio", { name: /^Ask before edits/, checked: true, disabled: false })
    .waitFor();

  // With the obstacle gone, Enter on the row that kept the focus is enough to try again.
  rmSync(settings, { recursive: true });
  await expectFocus(trusted);
  await press("Enter");
  await page.getByRole("button", { name: /^Trusted All/ }).waitFor();
});

test("a click into the composer closes a context menu and keeps the caret there", async () => {
  const { page, box, expectText } = await openChat();
  // Takes the focus out of the composer, where openChat had put it, so the later click has to
  // bring it back.
  await page.getByRole("heading", { level: 1 }).click();
  await page.getByRole("button", { name: "Technical details" }).click({ button: "right" });
  await page.getByRole("menu").waitFor();
  await box.click();
  await page.getByRole("menu").waitFor({ state: "hidden" });
  await page.keyboard.type("still here");
  await expectText("still here");
});

test("the reminder of a hidden question keeps clear of the composer", async () => {
  const { page, box, press } = await openChat({
    script: { turns: [{ steps: [{ dialog: { method: "confirm", title: "Go on?" } }] }] },
  });
  await box.fill("ask me");
  await press("Enter");
  await page.getByText("Go on?").waitFor();
  await press("Escape");
  const pill = (await page.getByRole("button", { name: /is waiting for an answer/ }).boundingBox())!;
  // Coordinates grow downwards: a pill at 500 with a height of 30 ends at 530 and passes if the
  // composer begins at 540.
  expect(pill.y + pill.height).toBeLessThan((await page.locator("[data-composer]").boundingBox())!.y);
});
