/*
 * Tries the panel through damaged data, a quit, a stop, changing widths and a missing key. Every
 * test starts its own window with openAssistant, and the scripted engine decides whether a reply
 * ends or hangs. Before a reply is stopped or the app quits, the tests wait until the engine has
 * received the prompt, since there would be no running reply to end otherwise. Where the focus
 * lands is read from the label of the active element, as the panel is used by keyboard.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { isRunning } from "@test/assistant/open-copilot";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { askedAssistant } from "../../stand-ins/engine/assistant-prompt";
import { addPage, openAssistant, panelOf } from "./open-assistant";

/**
 * Gives undefined without an active element and null for one without an aria-label, so a lost
 * focus fails the comparison with a label.
 */
const focusOf = (page: Awaited<ReturnType<typeof openAssistant>>["page"]) =>
  page.evaluate(() => document.activeElement?.getAttribute("aria-label"));

test("a damaged conversation makes room, “open …” leads there, and a quit ends a reply but keeps what was said", async () => {
  // Nothing in this test releases the hold, so the reply can't finish before the quit.
  const waits = { match: askedAssistant("wait"), steps: [{ hold: "ever" }] };
  const dataDir = tempDir("data");
  // The JSON breaks off inside a key. It is written before the launch, so the window meets it when
  // it first reads the conversation.
  writeFileSync(join(dataDir, "sefa-conversation.json"), '{"version":1,"mess');
  const sefa = await openAssistant({ turns: [waits] }, { workspace: tempDir("harbour"), dataDir });
  await sefa.open();
  await sefa.send("Hello");
  // The question isn't taken while the conversation can't be read, and its text must be in the
  // field rather than lost.
  await expect.poll(() => sefa.field.inputValue()).toBe("Hello");
  await sefa.panel.getByText("The local companion data could not be read or saved.").waitFor();
  await sefa.button("Set the file aside").press("Enter");
  await sefa.button("Set the file aside").waitFor({ state: "detached" });
  expect(await sefa.ask("Open settings")).toContain("Opened Settings.");
  await sefa.page.getByRole("textbox", { name: "Search settings" }).waitFor();
  // Home takes the focus for its own field.
  expect(await sefa.ask("Open home")).toContain("Opened Home.");
  expect(await focusOf(sefa.page)).toBe("Message companion");
  // Both “open …” requests were answered without the model: up to here no engine process has been
  // started.
  expect(sefa.engine.processes()).toEqual([]);
  await sefa.send("Please wait");
  await expect.poll(() => sefa.engine.received("prompt")).toHaveLength(1);

  const { page, pageErrors } = await sefa.restart();
  // An empty list would pass as well, but the prompt received above shows that there was a process
  // to end.
  await expect.poll(() => sefa.engine.processes().some(({ pid }) => isRunning(pid))).toBe(false);
  // The restart brings a new page, and the locators in sefa still belong to the old one.
  const { open, panel } = panelOf(page);
  await open();
  await panel.getByText("Opened Settings.").waitFor();
  await panel.getByText("Reply stopped.").waitFor();
  expect(pageErrors).toEqual([]);
});

test("Stop ends the reply with its engine, and preferences are remembered until they are forgotten", async () => {
  const sefa = await openAssistant(
    { turns: [{ match: askedAssistant("wait"), steps: [{ hold: "ever" }] }] },
    { workspace: tempDir("harbour") },
  );
  const { page, panel, button, field, engine } = sefa;
  await sefa.open();
  await sefa.send("Please wait");
  await panel.getByText("Thinking…").waitFor();
  await expect.poll(() => engine.received("prompt")).toHaveLength(1);
  await button("Stop companion reply").press("Enter");
  await panel.getByText("Reply stopped.").waitFor();
  await expect.poll(() => focusOf(page)).toBe("Message companion");
  // The stopped reply takes its process along; a hidden answer with the engine still at work would
  // not do.
  expect(isRunning(engine.processes().at(-1)!.pid)).toBe(false);

  await button("Memory").press("Enter");
  await panel.getByRole("textbox").fill("Be brief.");
  // The second click must not undo the first: the button that removes the preference has to be
  // there afterwards.
  await button("Save preference").dblclick();
  await button("Remove saved preference").waitFor();
  // Names match by part and without regard to case, so “Clear companion conversation” would fit
  // too; the first one is the way back.
  await button("Conversation").first().press("Enter");
  await sefa.ask("Hello");
  // What counts is the prompt sent for “Hello”, which has to carry the preference though the
  // question doesn't mention it.
  expect(JSON.stringify(engine.received("prompt").at(-1))).toContain("Be brief.");

  await button("Memory").press("Enter");
  await button("Remove saved preference").press("Enter");
  await panel.getByText("No saved preferences yet.").waitFor();
  await button("Clear companion conversation").press("Enter");
  await page
    .getByRole("alertdialog")
    .getByRole("button", { name: "Clear companion conversation" })
    .press("Enter");
  // This Escape leaves the memory view and not the panel: the focus returns to the button that
  // opened the view, and the message field is back.
  await page.keyboard.press("Escape");
  await panel.getByText("Let’s think it through.").waitFor();
  expect(await focusOf(page)).toBe("Memory");
  await field.waitFor();
  expect(sefa.pageErrors).toEqual([]);
});

test("the panel stands beside the page, and in a narrow window over it", async () => {
  const readPage = { tool: { name: "workspace_content", args: { id: "crossing" } } };
  const sefa = await openAssistant({ turns: [{ steps: [readPage] }] }, { workspace: tempDir("harbour") });
  const { page, panel, button, field } = sefa;
  await page.locator("[data-sidebar]").getByText("harbour").waitFor();
  await addPage(page, "Crossing", "The ferry leaves at noon.");
  // 1101 pixels is the narrowest width tried with the panel beside the page; at 1100, one pixel
  // less, it becomes a dialog over it.
  await page.setViewportSize({ width: 1101, height: 700 });
  await sefa.open();
  await field.waitFor();
  expect(await focusOf(page)).toBe("Message companion");
  await page.getByRole("complementary", { name: "Sefa copilot" }).waitFor();
  await page.locator("[data-sidebar]").getByRole("button", { name: "Pages" }).click();
  // Typed in the wide layout, this has to survive both the change to a dialog and the closing of
  // it.
  await field.fill("half a thought");

  await page.setViewportSize({ width: 1100, height: 700 });
  await page.getByRole("dialog", { name: "Sefa copilot" }).waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await button("Close companion").focus();
  for (let step = 0; step < 12; step++) {
    // Steps 0, 5 and 10 go backwards and the other nine forwards. Starting at the close button,
    // step 0 tries one way out and the following steps the other, and the focus must stay inside
    // after each.
    await page.keyboard.press(step % 5 ? "Tab" : "Shift+Tab");
    expect(await panel.evaluate((element) => element.contains(document.activeElement))).toBe(true);
  }
  // The point lies on the page outside the panel, so the click dismisses it and the focus goes to
  // the button that opens it.
  await page.mouse.click(300, 300);
  await panel.waitFor({ state: "hidden" });
  await expect.poll(() => focusOf(page)).toBe("Open Sefa copilot");

  await sefa.open();
  expect(await field.inputValue()).toBe("half a thought");
  await button(/^Connections/).press("Enter");
  // The first Escape closes the connections alone and returns to their button; it takes a second
  // one to close the panel.
  await page.keyboard.press("Escape");
  expect(await focusOf(page)).toMatch(/^Connections/);
  await page.keyboard.press("Escape");
  await panel.waitFor({ state: "hidden" });

  await sefa.open();
  await sefa.ask("When does the ferry leave?");
  await panel.getByText("1 source read").click();
  await button("Crossing").press("Enter");
  // In the narrow window the panel covers the page, so it has to give way once a source is opened.
  await panel.waitFor({ state: "hidden" });
  // The click puts the cursor into the text, which is where the focus must return after the panel
  // was opened and closed again.
  await page.locator("main").getByText("The ferry leaves at noon.").click();

  // Whoever writes goes on there after a look at her.
  await page.getByRole("button", { name: "Open Sefa copilot" }).last().click();
  await expect.poll(() => focusOf(page)).toBe("Message companion");
  await page.keyboard.press("Escape");
  await expect.poll(() => focusOf(page)).toBe("Page editor");
});

test("without a key, Sefa says for whom and leads to the agent's settings; with one that is saved there, she answers", async () => {
  const sefa = await openAssistant(
    {},
    { workspace: tempDir("harbour"), env: { DEEPSEEK_API_KEY: "" }, settings: { oruEngine: "quon" } },
  );
  const { page, panel, button } = sefa;
  // Looks inside main for the full name, because getByRole otherwise accepts a part of it.
  const setting = (name: string) => page.getByRole("main").getByRole("button", { name, exact: true });
  await sefa.open();
  const refusal = panel.getByText("Sefa has no key for deepseek.");
  await refusal.waitFor();
  await button("Open agent settings").press("Enter");
  await page.getByRole("heading", { name: "Agent Configuration" }).first().waitFor();

  await setting("Custom Models").click();
  await setting("Add provider").click();
  await page.getByLabel("provider-key").fill("deepseek");
  await page.getByLabel("apiKey").fill("sk-of-the-user");
  await setting("Save models.yml").click();
  // The refusal has to go by itself once the key is saved: the panel isn't reopened and the window
  // isn't restarted.
  await refusal.waitFor({ state: "detached" });
  // No turn is scripted, so the wording is open and any answer with text will do.
  expect(await sefa.ask("Hello")).not.toBe("");
});
