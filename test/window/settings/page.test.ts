import { existsSync } from "node:fs";
import { join } from "node:path";
import { installConsultants } from "@test/support/consultants";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { longConversation, openSessions } from "../chat/open-sessions";
import { expectAccessible, openChat } from "../composer/open-chat";
import { openSettings } from "./open-settings";

test("the search filters the categories, an edit outlives the page, and Reset drops it", async () => {
  // The timeout is stored beforehand so that Reset can be seen to leave it alone.
  const { page, pageErrors } = await openChat({ settings: { council: { timeoutSeconds: 30 } } });
  const { button, categories, show, toggle, field, reset, expectStored } = await openSettings(
    page,
    "Behavior",
  );
  // Upper case on purpose: "MODEL" has to find both "Data model" and "Custom Models".
  await field("Search settings").fill("MODEL");
  expect(await categories.getByRole("button").allInnerTexts()).toEqual(["Data model", "Custom Models"]);
  await field("Search settings").fill("harbour");
  await page.getByText("No matching settings.").waitFor();
  // The search narrows the list of categories only; the open category stays usable even when
  // nothing matches.
  await toggle("Auto Scroll").uncheck();
  await field("Search settings").fill("");

  await show("Tools & diagnostics");
  expect(await button("Save Settings").count()).toBe(0);
  await expectAccessible(page);
  await button("Agent runs").click();
  await page.locator("[data-view=mission-control]").waitFor();
  await openSettings(page, "Behavior");
  // The edit has survived leaving the page, while the store below still holds the old value: it
  // was kept, not saved.
  expect(await toggle("Auto Scroll").isChecked()).toBe(false);
  await expectStored({ autoScroll: true });

  await reset();
  expect(await toggle("Auto Scroll").isChecked()).toBe(true);
  // Reset restores the defaults of this page's settings, but the 30 seconds of the council stay.
  await expectStored({ openToHomeOnLaunch: true, oruExecutablePath: "oru", council: { timeoutSeconds: 30 } });
  expect(pageErrors).toEqual([]);
});

test("the chat follows its switches before Save, and the next start follows the others", async () => {
  // The 40 paragraphs make the answer much taller than the window, so a view that does not follow
  // it ends up far from the bottom.
  const answer = [
    { think: "Hm." },
    { say: "One more paragraph.\n\n", repeat: 40, chunk: 200 },
    { say: "The end." },
  ];
  const app = await openSessions(
    { Ferries: longConversation("A", 20) },
    { script: { turns: [{ steps: answer }] } },
  );
  const { page, thread, engine } = app;
  const thinking = page.getByRole("button", { name: "Thinking", exact: true });
  await page.getByRole("button", { name: "Technical details" }).click();
  await app.send("one");
  // Seen once while the switch is on, so that its absence later means something.
  await thinking.waitFor();

  const switches = ["Show Thinking", "Auto Scroll", "Resume Last Session"];
  let settings = await openSettings(page, "Behavior");
  for (const name of switches) await settings.toggle(name).uncheck();
  await settings.toggle("Open to Home Screen on Launch").check();
  await settings.button("Ask before edits").click();
  await page.getByRole("menu").getByText("Plan / Read-only").click();
  await page.getByRole("menu").waitFor({ state: "detached" });
  await expectAccessible(page);

  await app.sessionRow("Ferries").click();
  await thread.getByText("The end.").waitFor();
  expect(await thinking.count()).toBe(0);
  await app.send("two");
  // Both answers end with the same words; the second match belongs to the second answer.
  await thread.getByText("The end.").nth(1).waitFor();
  // This is the distance to the bottom, 0 when the view has followed. With Auto Scroll off it must
  // stay large while the answer grows below.
  expect(await thread.evaluate((log) => log.scrollHeight - log.clientHeight - log.scrollTop)).toBeGreaterThan(
    500,
  );

  await (await openSettings(page, "Behavior")).save();
  // Neither the new permission mode nor Save may start another engine for the open session.
  expect(engine.processes()).toHaveLength(1);

  const next = await app.restart();
  await next.page.locator("[data-view=project]").waitFor();
  settings = await openSettings(next.page, "Behavior");
  // The name is passed as the message, so a failure tells which switch it was.
  for (const name of switches) expect(await settings.toggle(name).isChecked(), name).toBe(false);
  await settings.button("Plan / Read-only").waitFor();
  // Nothing was resumed, so the first engine of this run is the new session's.
  expect(engine.processes()).toHaveLength(1);
  await next.page.keyboard.press("Control+N");
  // The first engine keeps the mode it was started with; only the one started after the change
  // gets the new mode.
  await expect
    .poll(() => engine.processes().map(({ env }) => env.ORU_DESKTOP_PERMISSION_MODE))
    .toEqual(["ask-edits", "plan-readonly"]);
});

test("the chosen installation starts the new sessions", async () => {
  const bin = tempDir("bin");
  standInProgram(bin, "zenity", { stdout: `${join(bin, "zenity")}\n` });
  const app = await openChat({ env: { PATH: `${bin}:${process.env.PATH}` } });
  const { page, engine, box } = app;
  await box.fill("hello");
  await box.press("Enter");
  await page.getByRole("log").getByText("You said: hello").waitFor();
  const { button, select, field, save } = await openSettings(page, "Agent Configuration");
  const pending = page.getByText("This change applies to new sessions.");
  // The options for the installations are there only once detection has finished.
  await page.getByText("2 installed engines detected").waitFor();

  await select("Agent Installation").selectOption("Auto-detect (Oru first, then Quon)");
  await pending.waitFor();
  await select("Agent Installation").selectOption("Custom path…");
  expect(await field("Agent path").inputValue()).toBe("");
  await button("Choose executable or install directory").click();
  await expect.poll(() => field("Agent path").inputValue()).toBe(join(bin, "zenity"));
  await expectAccessible(page);

  // The value of an option is the path of the installation, which is why it can be looked up on
  // disk and compared again after the restart.
  const quon = await page.getByRole("option", { name: /^Quon — / }).getAttribute("value");
  expect(existsSync(quon!)).toBe(true);
  await select("Agent Installation").selectOption(quon);
  expect(await field("Agent path").count()).toBe(0);
  await save();
  expect(await pending.count()).toBe(0);
  await page.keyboard.press("Control+N");
  // The open conversation stays with its engine; the saved choice shows in the second process.
  await expect.poll(() => engine.processes().map(({ kind }) => kind)).toEqual(["oru", "quon"]);

  const next = await openSettings((await app.restart()).page, "Agent Configuration");
  await expect.poll(() => next.select("Agent Installation").inputValue()).toBe(quon);
});

test("the council asks before it is enabled, saves at once, and plans as it was set", async () => {
  const consultants = installConsultants({ claude: [{}], codex: [{}] });
  const first = await openChat({ script: { oneShots: [{ text: "The plan" }] } });
  const { button, toggle, select, expectStored } = await openSettings(
    first.page,
    "Multi-Agent Council Planning",
  );
  // A plain click, because Playwright's check() fails when the switch does not turn on, and here a
  // question comes first.
  await toggle("Enable council planning").click();
  await button("Cancel").last().click();
  expect(await toggle("Enable council planning").isChecked()).toBe(false);
  await toggle("Enable council planning").click();
  await button("Enable").click();
  await first.page.getByRole("checkbox", { name: "Claude", exact: true }).uncheck();
  await select("Consensus mode").selectOption("Arbiter merge (fast)");
  await first.page.getByRole("spinbutton").fill("1000");
  await first.page.keyboard.press("Enter");
  // Nobody pressed Save: Enter alone stores the value, and 1000 is cut down to the upper limit of
  // 600.
  await expectStored({ council: { timeoutSeconds: 600 } });
  await expectAccessible(first.page);

  const { page } = await first.restart();
  await page.getByRole("button", { name: "Technical details" }).click();
  await page.locator("[data-composer] textarea").fill("Fix the rounding");
  await page.getByRole("button", { name: "Plan with Council" }).click();
  await page.getByRole("button", { name: "Trust workspace" }).click();
  await page.getByText("Oru ✓ · Codex ✓").waitFor();
  // A debate would have asked Codex twice.
  expect([consultants.runs("claude").length, consultants.runs("codex").length]).toEqual([0, 1]);
  await openSettings(page, "Multi-Agent Council Planning");
  expect(await page.getByRole("spinbutton").inputValue()).toBe("600");
});
