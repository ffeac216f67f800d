import { createRepo } from "@test/support/git";
import { expect, test, vi } from "vitest";
import { openChat } from "./composer/open-chat";
import { openTerminal, terminalOf } from "./open-terminal";

const NEXT_PROJECT = "Control+Shift+BracketRight";
const PREVIOUS_PROJECT = "Control+Shift+BracketLeft";

test("after each turn in the window, all of the next words are in the shell or the message that the user looks at", async () => {
  const project = createRepo("first", { "rates.ts": "export const RATE = 12;\n" });
  const { page, box, button, press, expectText, pageErrors } = await openChat({
    project,
    env: { SHELL: "/bin/bash" },
    script: { turns: [{ steps: [{ say: `${"Rates.\n\n".repeat(99)}The end.` }] }] },
  });
  for (const name of ["second", "third"])
    await page.evaluate(({ name, path }) => oruDesktop.workspace.create(name, path), {
      name,
      path: createRepo(name),
    });
  await page.reload();
  const { panel } = terminalOf(page);
  const tabs = page.locator("[data-strip=projects] [data-tab]");
  const tab = (name: string) => tabs.getByText(name, { exact: true });
  const click = (name: string) => button(name).first().click();
  const invitation = page.getByText("What would you like to ask Sefa?");
  async function drag({ x, y }: { x: number; y: number }) {
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x, y - 40, { steps: 3 });
    await page.mouse.up();
  }

  const turns: [turn: string, place: "shell" | "message", make: () => Promise<unknown>][] = [
    ["opens the terminal by its key", "shell", () => openTerminal(page)],
    ["shows the files", "shell", () => click("File tree")],
    ["goes to another project's tab", "message", () => tab("second").click()],
    ["hides the sidebar", "message", () => click("Hide sidebar")],
    ["hides the terminal at the status bar", "message", () => click("Hide terminal")],
    ["shows it at the rail", "shell", () => click("Terminal")],
    [
      "closes another project's tab",
      "shell",
      async () => {
        await click("Remove third");
        await click("Remove");
      },
    ],
    ["goes to the next project by key", "shell", () => press(NEXT_PROJECT)],
    ["looks at the settings", "shell", () => press("Control+Comma", PREVIOUS_PROJECT)],
    ["turns to the message", "message", () => box.click()],
    ["clicks beside it", "message", () => invitation.click()],
    [
      "drags the terminal's edge, and shows the sidebar",
      "message",
      async () => {
        await drag((await panel.boundingBox())!);
        await click("Show sidebar");
      },
    ],
    ["turns to the shell", "shell", () => panel.locator(".xterm-screen").click()],
    ["marks a word of the conversation", "message", () => invitation.dblclick()],
    ["maximizes the terminal", "shell", () => click("Maximize terminal")],
    ["goes to the project beside it", "message", () => tab("first").click()],
    [
      "looks at the maximized one by key",
      "message",
      async () => {
        await press(NEXT_PROJECT);
        await button("Restore terminal").waitFor();
        await press(PREVIOUS_PROJECT);
      },
    ],
    [
      "drags the scroll bar of an answer",
      "shell",
      async () => {
        await box.fill("Tell me");
        await press("Enter");
        await page.getByText("The end.").waitFor();
        await panel.locator(".xterm-screen").click();
        const { x, y, width, height } = (await page.getByRole("log").boundingBox())!;
        await drag({ x: x + width - 4, y: y + height - 9 });
      },
    ],
    ["begins a conversation", "message", () => click("New session in this project")],
    [
      "has a tab made for a task, from the shell",
      "message",
      async () => {
        await panel.locator(".xterm-screen").click();
        await click("New isolated Git tab");
        await expect.poll(() => tabs.last().getAttribute("aria-current")).toBe("page");
      },
    ],
    [
      "closes it, from its shell",
      "message",
      async () => {
        await panel.locator(".xterm-screen").click();
        await tabs.last().click({ button: "middle" });
        await click("Close tab");
        await expect.poll(() => tabs.count()).toBe(2);
      },
    ],
  ];

  const placeOf = async (words: string) => {
    const shell = (await panel.isVisible()) ? await panel.innerText() : "";
    if (shell.replaceAll("\u00a0", " ").includes(words)) return "shell";
    return (await box.inputValue()) === words ? "message" : "torn or lost";
  };
  const found: Record<string, string> = {};
  for (const [turn, place, make] of turns) {
    await make();
    // People look where they are before they type.
    await page.waitForTimeout(300);
    const words = `who ${turn}`;
    await page.keyboard.type(words, { delay: 10 });
    await vi.waitUntil(async () => (await placeOf(words)) === place, { timeout: 1000 }).catch(() => {});
    found[turn] = await placeOf(words);
    await press(...(place === "shell" ? ["Control+c"] : ["Control+a", "Delete"]));
  }
  expect(found).toEqual(Object.fromEntries(turns));

  // An input method begins only in a field; the keys that scroll are still for what was clicked.
  const isInBox = () => box.evaluate((element) => element === document.activeElement);
  await box.dispatchEvent("compositionstart");
  await invitation.click();
  expect(await isInBox()).toBe(true);
  await press("PageDown");
  expect(await isInBox()).toBe(false);

  // What is marked, as to copy it, isn't typed over.
  await box.fill("Half a message");
  await press("Control+a", "Control+c");
  await click("File tree");
  await page.keyboard.type(", and more");
  await expectText("Half a message, and more");

  // Beside another field, letters are nobody else's.
  await click("File tree");
  await page.getByRole("treeitem", { name: "rates.ts" }).click();
  const file = page.getByRole("textbox", { name: "rates.ts" });
  await file.click();
  await page.keyboard.type("New ");
  await click("Revert changes");
  await expect.poll(() => file.innerText()).not.toContain("New");
  await page.keyboard.type("rm notes");
  await expectText("Half a message, and more");
  expect(pageErrors).toEqual([]);
});
