import { createRepo, writeFiles } from "@test/support/git";
import { openChanges } from "@test/window/git/open-changes";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { longestFrame, median } from "./timing";

const FIRST_SCREEN_LIMIT_MS = 200;
const FRAME_LIMIT_MS = 50;

/** Every line differs between two versions, so the diff has twice as many. */
function sources(files: number, lines: number, version: number) {
  const line = (_: unknown, index: number) =>
    `export const rate${index} = roundCents(nights * ${version}); // per night\n`;
  const text = Array.from({ length: lines }, line).join("");
  return Object.fromEntries(Array.from({ length: files }, (_, index) => [`src/quote-${index}.ts`, text]));
}

async function openLargeDiff(files: number, lines: number) {
  const repo = createRepo("large", sources(files, lines / files / 2, 1));
  const changes = await openChanges(repo);
  await changes.button("Close diff viewer").click();
  await changes.page.keyboard.press("Control+Shift+h");
  await changes.button("Files touched in this session").click();
  await changes.button("Working").click();
  // Only now, or the diffs that the steps above asked for would still be arriving.
  writeFiles(repo, sources(files, lines / files / 2, 2));
  return changes;
}

/** Turns from the empty staged view to the working one: from the first piece of git's answer to the frame that shows files. */
function firstScreenMs(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const { decode } = TextDecoder.prototype;
    let answered = 0;
    TextDecoder.prototype.decode = function (...piece) {
      answered ||= performance.now();
      return decode.apply(this, piece);
    };
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Staged")?.click();
    const shown = () =>
      document
        .querySelector("[data-diff-list]:not([inert]) [role=group]")
        ?.checkVisibility({ visibilityProperty: true });
    do await new Promise(requestAnimationFrame);
    while (!shown());
    await new Promise((resolve) => setTimeout(resolve));
    TextDecoder.prototype.decode = decode;
    return performance.now() - answered;
  });
}

/** Opens the files of the first screen, which is more than the scrolling below gets through. */
function expandFirstFiles(page: Page): Promise<void> {
  return page.locator("[data-diff-list]").evaluate(async (list) => {
    // The last turn of the wheel may still be on its way.
    do {
      list.scrollTo(0, 0);
      await new Promise(requestAnimationFrame);
    } while (list.scrollTop > 0 || !list.querySelector('[aria-label="src/quote-0.ts"]'));
    for (const row of list.querySelectorAll<HTMLElement>("[aria-expanded=false]")) row.click();
  });
}

it.each([500, 1])("shows and scrolls a diff of 100,000 lines in %i files", async (files) => {
  const { page, viewer, button } = await openLargeDiff(files, 100_000);
  // Meanwhile the watcher reports the written files, which would overtake the first diff with a second.
  const baselineMs = await longestFrame(page, () => page.waitForTimeout(3000));
  const times: number[] = [];
  for (let round = 0; round < 3; round++) {
    if (round > 0) await button("Working").click();
    await viewer.getByText("No staged changes").waitFor();
    times.push(await firstScreenMs(page));
  }

  const scroll = () =>
    longestFrame(page, async () => {
      for (let turn = 0; turn < 200; turn++) await page.mouse.wheel(0, 400);
    });
  await page.mouse.move(760, 400);
  const closedMs = await scroll();
  await expandFirstFiles(page);
  await viewer.locator(".syntax-keyword").first().waitFor();
  const openMs = await scroll();

  console.info(
    `100,000 lines in ${files} files: first screen ${times.map(Math.round).join(", ")} ms after git,`,
    `longest frame ${closedMs} ms over the files and ${openMs} ms over their lines (${baselineMs} ms at rest)`,
  );
  expect(median(times)).toBeLessThan(FIRST_SCREEN_LIMIT_MS);
  expect(Math.max(closedMs, openMs)).toBeLessThanOrEqual(FRAME_LIMIT_MS);
});
