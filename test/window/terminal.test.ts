/*
 * Runs a real bash in the window's terminal panel and checks its size, its focus, the clipboard,
 * the keys it gets and what survives a reload. A test opens a chat first and then the terminal in
 * the same page, so that both the message box and the shell can be asked who received the keys.
 * Having the shell print a value and reading it back proves that typing reached it, and its
 * process id tells a shell that lived on from a new one.
 */
import { delimiter } from "node:path";
import { createRepo } from "@test/support/git";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { expectAccessible, expectFocus, openChat } from "./composer/open-chat";
import { openTerminal, terminalOf } from "./open-terminal";
import { openSettings } from "./settings/open-settings";

/**
 * The tests wait for the name bash in the panel and use its brace expansion, so the shell must not
 * depend on who runs them.
 */
const env = { SHELL: "/bin/bash" };

/**
 * Gives the panel's height after the drag. A negative distance moves the edge up and makes the
 * panel taller. The pointer takes hold one pixel below the edge and goes in four steps, so the
 * page sees a movement and not a single jump.
 */
async function dragTopEdge(page: Page, distance: number) {
  const { panel } = terminalOf(page);
  const { x = 0, y = 0 } = (await panel.boundingBox()) ?? {};
  await page.mouse.move(x + 200, y + 1);
  await page.mouse.down();
  await page.mouse.move(x + 200, y + 1 + distance, { steps: 4 });
  await page.mouse.up();
  return (await panel.boundingBox())?.height;
}

test("a shell follows the panel's size, and outlives hiding, switching and a reload", async () => {
  const { page, project, box, button, pageErrors } = await openChat({ env });
  const { panel, input, ask, shows, expectFitted } = await openTerminal(page);
  await panel.getByText("bash", { exact: true }).waitFor();
  expect(await ask("$PWD")).toBe(project);
  const pid = await ask("$$");
  const firstRows = await expectFitted();
  await expectAccessible(page);

  // 100 pixels up gives 356, so the panel starts at 256, the height that a later test expects
  // again.
  expect(await dragTopEdge(page, -100)).toBe(356);
  expect(await expectFitted()).toBeGreaterThan(firstRows);
  // 300 down from 356 would leave 56, but the panel stops at 120.
  expect(await dragTopEdge(page, 300)).toBe(120);
  await button("Maximize terminal").click();
  await expectFocus(input);
  expect(await expectFitted()).toBeGreaterThan(firstRows * 2);
  await button("Restore terminal").click();
  await expectFocus(input);
  // Maximizing has not replaced the dragged height: 120 and 200 more make 320.
  expect(await dragTopEdge(page, -200)).toBe(320);

  await page.keyboard.press("Control+Backquote");
  await expectFocus(box);
  await page.keyboard.press("Control+Backquote");
  await expectFocus(input);
  // The answer printed before the panel was hidden is still on its screen.
  await shows(`=${pid}=`);

  const other = tempDir("other");
  await page.evaluate((path) => oruDesktop.workspace.create("other", path), other);
  await page.reload();
  await openTerminal(page);
  expect(await ask("$$")).toBe(pid);
  // The shell outlives the reload but the dragged height does not: the rows are those of the
  // start, though the panel was 320 high before.
  expect(await expectFitted()).toBe(firstRows);

  await page.keyboard.press("Control+Shift+BracketRight");
  await expect.poll(() => panel.innerText()).toContain("other");
  await expectFocus(input);
  expect(await ask("$PWD")).toBe(other);
  // Each project has its own shell, so the first one's output must not show here.
  expect(await panel.innerText()).not.toContain(`=${pid}=`);
  await page.keyboard.press("Control+Shift+BracketLeft");
  await shows(`=${pid}=`);

  await expectFocus(input);
  await page.keyboard.type("exit 3\n");
  await shows("[process exited with code 3]");
  await shows("Press any key to start a new shell");
  await page.keyboard.press("x");
  // The key pressed after the exit starts another process, hence another id.
  expect(await ask("$$")).not.toBe(pid);
  expect(pageErrors).toEqual([]);
});

test("after a change of project the next words are the message's, unless the shell had the keys", async () => {
  const { page, box, button, press, expectText, pageErrors } = await openChat({
    env,
    project: createRepo("first"),
  });
  await page.evaluate((path) => oruDesktop.workspace.create("second", path), tempDir("second"));
  await page.reload();
  const { panel, input } = await openTerminal(page);
  const tabs = page.locator("[data-strip=projects] [data-tab]");

  // Both ways: only the first project's engine runs.
  for (const name of ["second", "first"]) {
    await tabs.getByText(name, { exact: true }).click();
    await panel.getByText("bash", { exact: true }).waitFor();
    await expectFocus(box);
    // The keyboard types into whatever has the focus, so finding the words in the message proves
    // that the terminal did not take them.
    await page.keyboard.type(`make ${name}`);
    await expectText(`make ${name}`);
  }
  // The loop ended in the first project, so the next one is the second, and its unsent words are
  // still there.
  await press("Control+Comma", "Control+Shift+BracketRight");
  await expectFocus(box);
  await expectText("make second");

  // The words press the button again, as long as it has the focus.
  await tabs.getByText("first", { exact: true }).click();
  await expectText("make first");
  await button("New isolated Git tab").click();
  await press("Space", "Space");
  await expect.poll(() => tabs.last().getAttribute("aria-current")).toBe("page");
  await expectFocus(box);

  // The first press hides the panel, the second shows it again with the focus in the shell. From
  // there a switch of project has to leave the focus in the shell.
  await press("Control+Backquote", "Control+Backquote");
  await expectFocus(input);
  await press("Control+Shift+BracketLeft");
  await expect.poll(() => tabs.nth(1).getAttribute("aria-current")).toBe("page");
  await expectFocus(input);
  expect(await panel.innerText()).not.toContain("make");
  // Two projects and one isolated tab. A further tab would mean that a space had pressed the
  // button again.
  expect(await tabs.count()).toBe(3);
  expect(pageErrors).toEqual([]);
});

test("who types on while the terminal opens loses no key", async () => {
  const { page, box, pageErrors } = await openChat({ env });
  const { panel } = terminalOf(page);
  const browser = await page.context().newCDPSession(page);
  // Slowed to a quarter of its speed, the page takes long enough to open the terminal that some
  // keys fall into the time in between.
  await browser.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  await page.keyboard.type(",;");
  await page.keyboard.press("Control+Backquote");
  await page.keyboard.type("=+%,;=+%", { delay: 40 });
  // A key may land in the message or in the shell, so both texts are joined in that order. Only
  // the typed signs are kept, which drops the prompt: the two signs before the shortcut and the
  // eight after it must come out as ten, in order.
  const typed = async () => (await box.inputValue()) + (await panel.innerText()).replace(/[^,;=+%]/g, "");
  await expect.poll(typed).toBe(",;=+%,;=+%");
  expect(pageErrors).toEqual([]);
});

test("a maximized terminal keeps the keys of who comes back to it, and gives way to who asks for the message", async () => {
  const { page, box, button, press, expectText, showTechnicalDetails, pageErrors } = await openChat({
    env,
    project: tempDir("first"),
    script: { commands: [{ name: "weekly", source: "prompt" }] },
  });
  await page.evaluate((path) => oruDesktop.workspace.create("second", path), tempDir("second"));
  await page.reload();
  const { panel, input, ask } = await openTerminal(page);
  const tab = (name: string) =>
    page.locator("[data-strip=projects] [data-tab]").getByText(name, { exact: true });
  const [first, second] = [tab("first"), tab("second")];
  const maximize = () => button("Maximize terminal").click();

  await maximize();
  const comingBack = {
    "double click": () => first.dblclick({ delay: 200 }),
    "key, from the message": () => press("Control+Shift+BracketLeft"),
    "key, from the settings": () => press("Control+Comma", "Control+Shift+BracketLeft"),
  };
  // The panel stays maximized through all these ways, so each round only has to leave for the
  // second project and return.
  for (const [way, comeBack] of Object.entries(comingBack)) {
    await second.click();
    await expectFocus(box);
    await comeBack();
    await expectFocus(input);
    expect(await ask(way)).toBe(way);
  }

  const asking = {
    tab: () => first.click(),
    "new conversation": () => button("New session in this project").click(),
    async command() {
      await press("Control+Shift+K");
      await page.keyboard.type("weekly");
      await page
        .getByRole("option", { name: /weekly/ })
        .first()
        .click();
      await expectText("/weekly ");
      // Selects the inserted command, so that the words typed next replace it and the message
      // holds nothing else.
      await page.keyboard.press("Control+a");
    },
  };
  for (const [way, askForMessage] of Object.entries(asking)) {
    await askForMessage();
    await expectFocus(box);
    await page.keyboard.type(way);
    await expectText(way);
    // 256 is the height without maximizing: the terminal has given way but is still open. The
    // lines below empty the message and maximize again for the next way.
    expect((await panel.boundingBox())?.height).toBe(256);
    await box.fill("");
    await maximize();
    await expectFocus(input);
  }

  // Out of sight with the technical details, it is nowhere to come back to.
  await second.click();
  await showTechnicalDetails();
  await press("Control+Shift+BracketLeft");
  await expectFocus(box);
  expect(pageErrors).toEqual([]);
});

test("links, the clipboard, which keys are the shell's, and its look", async () => {
  const bin = tempDir("bin");
  const opener = standInProgram(bin, "xdg-open");
  const { page, box, button, engine, press } = await openChat({
    env: { ...env, PATH: `${bin}${delimiter}${process.env.PATH}` },
    script: { turns: [{ steps: [{ hang: true }] }] },
  });
  // The scripted turn hangs, so one is running during the whole test, which a stray Escape could
  // stop.
  await box.fill("Work on it");
  await press("Enter");
  const { panel, input, shows, ask, expectFitted } = await openTerminal(page);
  const menuItem = (name: string) => page.getByRole("menuitem", { name });
  // Gives back the point it moved to, for the click that follows. The match is exact, so the
  // command line that printed the text is not taken for the text itself.
  async function pointAt(text: string) {
    const { x = 0, y = 0 } = (await panel.getByText(text, { exact: true }).first().boundingBox()) ?? {};
    await page.mouse.move(x + 20, y + 5, { steps: 2 });
    return [x + 20, y + 5] as const;
  }

  await page.keyboard.type("clear; printf '%s\\n' https://example.com/docs marmalade\n");
  await page.mouse.click(...(await pointAt("https://example.com/docs")));
  await expect.poll(opener.calls).toEqual([["https://example.com/docs"]]);

  const word = await pointAt("marmalade");
  await page.mouse.dblclick(...word);
  await page.mouse.click(...word, { button: "right" });
  await menuItem("Copy").click();
  await expectFocus(input);
  // Left without Enter, so that the pasted words complete an assignment, which the shell can be
  // asked about afterwards.
  await page.keyboard.type("jam=");
  await page.mouse.click(...word, { button: "right" });
  await menuItem("Paste").click();
  await shows("jam=marmalade");
  await press("Control+Shift+V");
  await shows("jam=marmalademarmalade");
  await press("Enter");
  expect(await ask("$jam")).toBe("marmalademarmalade");

  // A copied text that ends its paste itself, and goes on with a command.
  await page.evaluate(() => navigator.clipboard.writeText("\x1b[201~evil\r"));
  await press("Control+Shift+V");
  await page.mouse.click(...(await pointAt("marmalade")), { button: "right" });
  await menuItem("Paste").click();
  // Pasted once by key and once from the menu, the text stands there twice on one line: its escape
  // character is gone and its carriage return has run nothing.
  await shows("[201~evil[201~evil");
  await press("Control+C");

  // Escape would stop the turn, and the others would act on the window.
  await page.keyboard.type("clear; stty raw; echo raw-$?; head -c 6 | od -An -tx1; stty sane\n");
  // The typed line holds "raw-$?", so this text can only come from the output. Waiting for it
  // matters: keys pressed before raw mode would go to the shell's line editor.
  await shows("raw-0");
  await press("Escape", "Control+B", "Control+K", "Control+R", "Control+W", "Tab");
  // One byte for each key in the order pressed: Escape is 1b, Control+B is 02, Tab is 09. With six
  // read, head ends and the terminal's mode is restored.
  await shows("1b 02 0b 12 17 09");
  expect(engine.processes().flatMap(({ received }) => received.map(({ type }) => type))).not.toContain(
    "abort",
  );

  await button("Clear terminal").click();
  await expect.poll(() => panel.innerText()).not.toContain("raw-0");
  await input.focus();

  const textColor = () => panel.locator(".xterm-rows").evaluate((rows) => getComputedStyle(rows).color);
  await page.emulateMedia({ colorScheme: "light" });
  const [rows, lightColor] = [await expectFitted(), await textColor()];
  await page.emulateMedia({ colorScheme: "dark" });
  await expect.poll(textColor).not.toBe(lightColor);
  // By its key, which means nothing to a shell.
  await openSettings(page, "Appearance");
  // The End key takes the slider to its largest value; larger letters leave room for fewer rows.
  await page.getByRole("slider", { name: "Terminal Font Size" }).press("End");
  await button("Confirm").nth(1).click();
  await press("Control+Backquote");
  await expectFocus(input);
  await expect.poll(expectFitted).toBeLessThan(rows);
});

test("no output holds the window: neither a number beyond the screen nor thousands of accents on a letter", async () => {
  const { page, pageErrors } = await openChat({ env });
  const { ask } = await openTerminal(page);
  // Each letter ends a control sequence that repeats, scrolls, inserts or deletes as often as its
  // number says. The status can only be read back once the terminal has got past 500,000,000 of
  // them.
  for (const final of "bSTLM@") {
    await page.keyboard.type(`printf 'a\\033[500000000${final}\\n'\n`);
    expect(await ask("$?")).toBe("0");
  }
  // The format prints one accent and swallows one argument, so it is repeated for all 20,000
  // arguments: 40 lines of one letter each, with 800,000 accents in all.
  await page.keyboard.type("for i in {1..40}; do printf a; printf '\\u0301%.0s' {1..20000}; echo; done\n");
  expect(await ask("$?")).toBe("0");
  expect(pageErrors).toEqual([]);
});
