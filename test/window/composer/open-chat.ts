/*
 * Sets up the window that the composer tests work on and gives them shared ways to act on it and
 * check it. openChat installs a scripted engine, launches the app against it and returns the app's
 * own members together with locators and shortcuts bound to that page. The other helpers take a
 * page or a locator, so they also work on a window that was reloaded. Conditions that settle late
 * are polled or waited for instead of being read once.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";

/** A picture of one point. */
export const PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==";

/**
 * Everything is optional. Without a project, openChat makes a temporary folder, and entries in
 * settings win over its own defaults.
 */
interface ChatOptions {
  script?: EngineScript;
  kind?: AgentEngineKind;
  project?: string;
  settings?: Record<string, unknown>;
  env?: NodeJS.ProcessEnv;
  ignoreNetwork?: boolean;
}

/**
 * Keys are paths relative to the folder, and missing parents are made first: "docs/a.md" creates
 * "docs" before the file. Without a second argument the files go into a new temporary folder.
 */
export function folderWith(files: Record<string, string | Uint8Array>, folder = tempDir("project")): string {
  for (const [path, content] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), content);
  }
  return folder;
}

/**
 * Polls, since focus often moves a moment after the key or click that causes it. The comparison
 * runs inside the page, where document exists.
 */
export const expectFocus = (field: Locator) =>
  expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);

/** Makes a double click of the last click, on whatever is under the pointer by now. */
export async function clickAgain(page: Page, clickCount = 2) {
  // The browser takes the count from here and not from the time between clicks, so a test needs no
  // exact timing.
  await page.mouse.down({ clickCount });
  await page.mouse.up({ clickCount });
}

export async function expectAccessible(page: Page) {
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
}

/** Presses keys while an input method holds unconfirmed text, then confirms it. */
export async function whileComposing(page: Page, text: string, keys: string[]) {
  // Playwright's keyboard cannot leave a composition open, so this speaks the DevTools protocol,
  // which ties it to Chromium.
  const browser = await page.context().newCDPSession(page);
  await browser.send("Input.imeSetComposition", {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });
  for (const key of keys) {
    // Browsers report key code 229 for a key that the input method is handling. The key keeps its
    // real name, so a handler that looks at "Enter" alone would wrongly act on it.
    await browser.send("Input.dispatchKeyEvent", { type: "rawKeyDown", key, windowsVirtualKeyCode: 229 });
  }
  // Inserting the same text replaces the unconfirmed one, so it ends up in the field once.
  await browser.send("Input.insertText", { text });
}

/** By way of the clipboard. Resolves to the picture as the composer shows it. */
export async function pastePicture(page: Page): Promise<Locator> {
  // The function runs in the page and cannot see this module's constants, so the picture is handed
  // over as an argument.
  await page.evaluate(async (data) => {
    // atob yields one character per byte, and its code is that byte's value.
    const bytes = Uint8Array.from(atob(data), (byte) => byte.charCodeAt(0));
    const image = new Blob([bytes], { type: "image/png" });
    await navigator.clipboard.write([new ClipboardItem({ "image/png": image })]);
  }, PIXEL);
  await page.keyboard.press("Control+v");
  const picture = page.getByRole("img", { name: "pasted-image.png" });
  await picture.waitFor();
  return picture;
}

/** The window on an empty chat whose engine runs, with the caret in the composer. */
export async function openChat({
  script,
  kind,
  project = tempDir("project"),
  settings,
  env,
  ignoreNetwork,
}: ChatOptions = {}) {
  // Engine and app share this home, and the engine is installed before the app is launched.
  const home = tempDir("home");
  const engine = installEngine(script, { home });
  const app = await launchApp({
    home,
    env,
    ignoreNetwork,
    workspace: project,
    settings: { openToHomeOnLaunch: false, ...engine.settings(kind), ...settings },
  });
  const { page } = app;
  const box = page.locator("[data-composer] textarea");
  // Playwright ignores exact when the name is a regular expression, so patterns still match part
  // of a name.
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  // This suggestion stands for a running engine. Tests that stop the engine wait for it to
  // disappear.
  await button("Run the test suite").waitFor();
  await box.click();

  return {
    ...app,
    engine,
    project,
    box,
    button,
    highlighted: () => page.getByRole("option", { selected: true }).innerText(),
    // Collects from all engine processes, so messages sent before a restart are counted along with
    // later ones.
    messages: (type: "prompt" | "steer") =>
      engine
        .processes()
        .flatMap(({ received }) =>
          received.filter((frame) => frame.type === type).map(({ message }) => message),
        ),
    expectText: (text: string) => expect.poll(() => box.inputValue()).toBe(text),
    showTechnicalDetails: () => button("Technical details").click(),
    async press(...keys: string[]) {
      for (const key of keys) await page.keyboard.press(key);
    },
  };
}
