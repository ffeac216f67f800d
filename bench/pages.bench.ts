/*
 * Measures the page editor in the window: how soon a page of 100 blocks is shown, and what a key
 * costs among 1,000 blocks. The pages are made by store commands before anything is timed. For the
 * keys, the same blocks are then opened in a bare editor, bundled here and put into the same page,
 * and both are measured by the same function. Opening has a fixed limit, a key one relative to the
 * bare editor.
 */
import { join } from "node:path";
import type { PageDocument } from "@shared/content/page-document";
import { tempDir } from "@test/support/sandbox";
import { openPages, type Pages } from "@test/window/pages/open-pages";
import type { Locator, Page } from "playwright-core";
import { build, type Rolldown } from "vite";
import { expect, it } from "vitest";
import { median } from "./timing";

const ROUNDS = 7;
const TYPED = " and the early ferry is the calm one, so keep a free morning";

const blocks = (count: number): PageDocument =>
  Array.from({ length: count }, (_, index) => ({
    id: `block-${index}`,
    type: "paragraph",
    props: {},
    content: [{ type: "text", text: `Stay on Faial and cross to Pico for day ${index}.`, styles: {} }],
    children: [],
  }));

/**
 * The title serves as the id too. The body is made of the block ids, not of their text.
 */
async function addPage({ storeCommand }: Pages, title: string, document: PageDocument) {
  const body = document.map(({ id }) => id).join("\n\n");
  await storeCommand({ type: "create-page", id: title, parentId: null, title, body, document });
}

/** A script that defines `bare.open`. */
async function bundleBareEditor(): Promise<string> {
  const entry = join(import.meta.dirname, "bare-page-editor.ts");
  const result = await build({
    configFile: false,
    logLevel: "silent",
    root: tempDir(),
    define: { "process.env.NODE_ENV": '"production"' },
    build: { write: false, lib: { entry, name: "bare", formats: ["iife"] } },
  });
  return `${(result as Rolldown.RolldownOutput[])[0]?.output[0].code}; window.bare = bare`;
}

/** From the press of a key until the page has dealt with it and laid it out, without the wait for the frame. */
async function keyMilliseconds(page: Page, editor: Locator): Promise<number> {
  // The full stop makes the match unique: "for day 3." is not part of "for day 33.".
  await editor.getByText("for day 3.").click();
  await page.keyboard.press("End");
  const delays = await page.evaluateHandle(() => {
    const delays: number[] = [];
    let pressed = 0;
    addEventListener("keydown", () => (pressed = performance.now()), true);
    addEventListener("input", () =>
      setTimeout(() => {
        document.body.getBoundingClientRect();
        delays.push(performance.now() - pressed);
      }),
    );
    return delays;
  });
  await page.keyboard.type(TYPED, { delay: 60 });
  return median(await delays.jsonValue());
}

it("opens a page of 100 blocks, and takes a key in one of 1,000 nearly as fast as the bare editor", async () => {
  const pages = await openPages({ ignoreNetwork: true });
  const { page, editor, button } = pages;
  const long = blocks(1_000);
  await addPage(pages, "Long", long);
  await addPage(pages, "Short", blocks(100));
  await addPage(pages, "Empty", []);

  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // An empty page in between, as the last block of the short page would otherwise be there
    // before the click.
    await button("Empty").click();
    await editor.waitFor();
    // Timed within the page, so the way between the test and the browser does not count. Block 99
    // is the last of the hundred, and the timer after the loop lets the frame with it be painted.
    const opening = await button("Short").evaluate(async (row: HTMLElement) => {
      const start = performance.now();
      row.click();
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector('[data-id="block-99"]'));
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - start;
    });
    openings.push(opening);
  }

  await button("Long").click();
  const ours = await keyMilliseconds(page, editor);
  await page.evaluate(await bundleBareEditor());
  await page.evaluate((content) => Reflect.get(window, "bare").open(content), long);
  const bare = await keyMilliseconds(page, page.locator("#bare-page-editor [contenteditable]"));

  const openMs = median(openings);
  console.info(
    `100 blocks open in ${openMs.toFixed(0)} ms; a key among 1,000 takes ${ours.toFixed(1)} ms, bare ${bare.toFixed(1)} ms`,
  );
  expect(openMs).toBeLessThan(80);
  expect(ours).toBeLessThanOrEqual(1.25 * bare);
});
