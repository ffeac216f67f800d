/*
 * Measures the file tree and the editor in the real window: how soon a reply is on the screen, how
 * smoothly a long tree scrolls, and how long a key takes in a long file. The time to open starts
 * inside the page, when the reply is parsed, so neither the click nor the reading on the host's
 * side is in it. The editor is held against a bare one, bundled here and run in the same page, so
 * that the limit on opening moves with the speed of the machine.
 */
import { join } from "node:path";
import { tempDir } from "@test/support/sandbox";
import { folderWith, openChat } from "@test/window/composer/open-chat";
import { openFiles } from "@test/window/files/open-files";
import type { Page } from "playwright-core";
import { build, type Rolldown } from "vite";
import { expect, it } from "vitest";
import { longestFrame, median } from "./timing";

const ROUNDS = 9;
const LONG_FILE = Array.from(
  { length: 20_000 },
  (_, line) => `export const price${line} = round(${line} * rate); // nightly`,
).join("\n");

/** Runs `open`; the time from the arrival of the reply that holds `word` until the frame that shows `selector`. */
async function replyToScreen(page: Page, word: string, selector: string, open: () => Promise<unknown>) {
  const watch = await page.evaluateHandle(
    ([word, selector]) => {
      const { parse } = JSON;
      let arrived = 0;
      // Replies are seen by way of JSON.parse, which is wrapped until the end of the watch. Only
      // the first text with the word sets the time, and it does so before the parse, which
      // therefore counts.
      JSON.parse = (json, reviver) => {
        if (!arrived && json.includes(word)) arrived = performance.now();
        return parse(json, reviver);
      };
      async function shown() {
        // A frame's callback runs before its paint, so the timer after the loop moves the end past
        // the paint. Until the reply has arrived, an element that already shows does not end the
        // loop.
        do await new Promise(requestAnimationFrame);
        while (!arrived || !document.querySelector(selector)?.checkVisibility({ visibilityProperty: true }));
        await new Promise((resolve) => setTimeout(resolve));
        JSON.parse = parse;
        return performance.now() - arrived;
      }
      // The promise is wrapped in an object, because evaluateHandle would wait for a bare one, and
      // `open` would never get to run.
      return { ms: shown() };
    },
    [word, selector] as const,
  );
  await open();
  return watch.evaluate(({ ms }) => ms);
}

it("shows and scrolls a tree of 50,000 files", async () => {
  // Top folders start open, so every file is a row.
  const names = Array.from({ length: 50_000 }, (_, index) => [`package-${index % 100}/file-${index}.ts`, ""]);
  const { page, button, showTechnicalDetails } = await openChat({
    project: folderWith(Object.fromEntries(names)),
    ignoreNetwork: true,
  });
  await showTechnicalDetails();
  const openMs = await replyToScreen(page, "package-0/", "[role=treeitem]", () =>
    button("File tree").click(),
  );
  await page.getByRole("tree").hover();
  const scrollMs = await longestFrame(page, async () => {
    for (let turn = 0; turn < 300; turn++) {
      // The tree is read again whenever the window gets the focus.
      if (turn % 100 === 0) await page.evaluate(() => dispatchEvent(new Event("focus")));
      await page.mouse.wheel(0, 400);
    }
  });

  console.info(
    `50,000 files: painted in ${openMs.toFixed(0)} ms, longest frame while scrolling ${scrollMs} ms`,
  );
  expect(openMs).toBeLessThan(250);
  expect(scrollMs).toBeLessThanOrEqual(50);
});

/** A script that defines `bare.open`. */
async function bundleBareEditor(): Promise<string> {
  const lib = {
    entry: join(import.meta.dirname, "bare-editor.ts"),
    name: "bare",
    formats: ["iife" as const],
  };
  // Nothing is written to disk; the code is taken from the result in memory. The assignment at its
  // end puts the library on window, where later calls into the page find it.
  const result = await build({
    configFile: false,
    logLevel: "silent",
    root: tempDir(),
    build: { write: false, lib },
  });
  return `${(result as Rolldown.RolldownOutput[])[0]?.output[0].code}; window.bare = bare`;
}

it("opens and edits a file of 20,000 lines", async () => {
  const { page, row, editor, button } = await openFiles(folderWith({ "long.ts": LONG_FILE }));
  await page.evaluate(await bundleBareEditor());
  const [ours, bare]: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    ours.push(await replyToScreen(page, "isUtf8", ".cm-line .syntax", () => row("long.ts").click()));
    // Closed in each round, so that the next click opens the file anew instead of finding its
    // lines on the screen.
    await button("Close editor").click();
    bare.push(await page.evaluate((text) => Reflect.get(window, "bare").open(text), LONG_FILE));
  }

  // The text is typed at the end of the third line, inside its comment.
  await row("long.ts").click();
  await editor.locator(".cm-line").nth(2).click();
  await page.keyboard.press("End");
  const delays = await page.evaluateHandle(() => {
    const delays: number[] = [];
    let pressed = 0;
    // Captured on the window, so the clock starts before the editor's own handlers run.
    addEventListener("keydown", () => (pressed = performance.now()), true);
    // Last of the listeners; with the layout, but without the wait for the next frame.
    addEventListener("input", () => {
      document.body.getBoundingClientRect();
      delays.push(performance.now() - pressed);
    });
    return delays;
  });
  await page.keyboard.type(" and the city tax is added before the sum is rounded", { delay: 40 });
  const keyMs = median(await delays.jsonValue());

  const [openMs, bareMs] = [median(ours), median(bare)];
  console.info(
    `20,000 lines: painted in ${openMs.toFixed(0)} ms, bare ${bareMs.toFixed(0)} ms; a key takes ${keyMs.toFixed(1)} ms`,
  );
  expect(openMs).toBeLessThanOrEqual(2 * bareMs);
  expect(keyMs).toBeLessThan(16);
});
