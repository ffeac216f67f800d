import type { Page } from "playwright-core";
import { expect } from "vitest";
import { expectFocus } from "./composer/open-chat";

let questions = 0;

/** The terminal on screen. */
export function terminalOf(page: Page) {
  const panel = page.getByRole("region", { name: "Terminal", exact: true });
  const input = panel.getByRole("textbox");
  const text = async () => (await panel.innerText()).replaceAll("\u00a0", " ");

  /** What the shell makes of an expression. */
  async function ask(expression: string) {
    const answer = new RegExp(`^answer${++questions}=(.*)=`, "m");
    await page.keyboard.insertText(`echo "answer${questions}=${expression}="`);
    await page.keyboard.press("Enter");
    await expect.poll(text).toMatch(answer);
    return answer.exec(await text())?.[1];
  }

  /** Waits until the shell knows of as many rows as are drawn, and gives their number. */
  async function expectFitted() {
    const drawn = () => panel.locator(".xterm-rows > div").count();
    await expect
      .poll(async () => Number.parseInt((await ask("$(stty size)")) ?? "", 10) - (await drawn()))
      .toBe(0);
    return drawn();
  }

  return { panel, input, ask, expectFitted, shows: (part: string) => expect.poll(text).toContain(part) };
}

/** Opens the terminal by its key, and waits until its shell takes keys. */
export async function openTerminal(page: Page) {
  const terminal = terminalOf(page);
  await page.locator("[data-sidebar]").waitFor();
  await page.keyboard.press("Control+Backquote");
  await expectFocus(terminal.input);
  return terminal;
}
