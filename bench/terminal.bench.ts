/*
 * Floods the application's terminal with 10 MB of coloured output and compares the time with that
 * of the bare xterm library in the same page. Each round runs the library first and the real shell
 * second, and keeps the ratio. One more flood runs while text is typed into the chat, to find the
 * longest frame the user would notice and to see that no key is lost.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { folderWith, openChat } from "@test/window/composer/open-chat";
import { openTerminal } from "@test/window/open-terminal";
import type { Terminal } from "@xterm/xterm";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { longestFrame, median } from "./timing";

const ROUNDS = 5;
const FRAME_LIMIT_MS = 50;
const OUTPUT_BYTES = 10_000_000;
const LINE = `  \x1b[32mpass\x1b[0m  src/quotes/deposit.test.ts > ${"rounds once, at the end ".repeat(2)}(12 ms)\n`;
/**
 * A line is 102 characters, all of them ASCII, so characters and bytes are the same. Rounding up
 * gives 98,040 lines, just over the 10 MB.
 */
const OUTPUT = LINE.repeat(Math.ceil(OUTPUT_BYTES / LINE.length));
const BARE_EMULATOR = readFileSync(createRequire(import.meta.url).resolve("@xterm/xterm"), "utf8");

/** The library alone, with the text already in the page, in pieces as a pseudo-terminal gives them. */
function bareMilliseconds(page: Page, rows: number) {
  return page.evaluate(
    async ({ line, bytes, rows }) => {
      const container = document.body.appendChild(document.createElement("div"));
      container.style.cssText = "position: fixed; inset: auto 0 0; z-index: 99; contain: content";
      // The text has bare line feeds and no pseudo-terminal adds carriage returns, so the emulator
      // has to convert them. It gets as many rows as the real panel.
      const emulator: Terminal = new (Reflect.get(window, "Terminal"))({ convertEol: true, cols: 130, rows });
      emulator.open(container);
      // Only whole lines fit in a piece: 40 of them, 4,080 characters.
      const piece = line.repeat(Math.floor(4096 / line.length));
      const start = performance.now();
      for (let written = 0; written < bytes; written += piece.length) emulator.write(piece);
      // Writes are queued and parsed later. The callback of this empty one comes when all before
      // it have been parsed.
      await new Promise<void>((resolve) => emulator.write("", resolve));
      await new Promise(requestAnimationFrame);
      const time = performance.now() - start;
      emulator.dispose();
      container.remove();
      return time;
    },
    { line: LINE, bytes: OUTPUT_BYTES, rows },
  );
}

it("10 MB of a shell's output are drawn nearly as fast as by the bare emulator, beside a usable chat", async () => {
  const { page, box } = await openChat({
    project: folderWith({ output: OUTPUT }),
    env: { SHELL: "/bin/bash" },
    ignoreNetwork: true,
  });
  const { panel, input, expectFitted } = await openTerminal(page);
  const rows = await expectFitted();
  // Puts the library's Terminal on the window, where bareMilliseconds looks for it.
  await page.evaluate(BARE_EMULATOR);

  /** From the Enter key to the frame that shows the output's end. */
  async function flood(round: number, meanwhile?: () => Promise<void>) {
    await input.focus();
    // The shell works out the sum, so the echoed command reads end-$((3)) and only the real output
    // holds end-3. Inserted text sends no keydown, which leaves Enter as the first one the page
    // hears.
    await page.keyboard.insertText(`cat output; echo end-$((${round}))`);
    const watch = await panel.locator(".xterm-rows").evaluateHandle((screen, end) => {
      const entered = new Promise((resolve) =>
        addEventListener("keydown", resolve, { once: true, capture: true }),
      );
      const drawn = entered.then(async () => {
        const start = performance.now();
        do await new Promise(requestAnimationFrame);
        while (!screen.textContent.includes(end));
        return performance.now() - start;
      });
      // Wrapped in an object, because a promise returned by itself would be awaited here, before
      // Enter has been pressed.
      return { drawn };
    }, `end-${round}`);
    await page.keyboard.press("Enter");
    await meanwhile?.();
    return watch.evaluate(({ drawn }) => drawn);
  }

  const ratios: number[] = [];
  const ours: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const bareMs = await bareMilliseconds(page, rows);
    const floodMs = await flood(round);
    ours.push(floodMs);
    ratios.push(floodMs / bareMs);
  }
  const frameMs = await longestFrame(page, async () => {
    // ROUNDS is a number that no earlier flood used, so an old end mark cannot finish this one.
    await flood(ROUNDS, () => box.pressSequentially("Still typing"));
  });

  const ratio = median(ratios);
  console.info(
    `10 MB in the terminal: ${median(ours).toFixed(0)} ms, ${ratio.toFixed(2)} × the bare emulator;`,
    `longest frame while typing in the chat ${frameMs} ms`,
  );
  expect(await box.inputValue()).toBe("Still typing");
  expect(ratio).toBeLessThanOrEqual(2);
  expect(frameMs).toBeLessThanOrEqual(FRAME_LIMIT_MS);
});
