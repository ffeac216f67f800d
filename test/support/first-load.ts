import { readFileSync } from "node:fs";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import type { Page } from "playwright-core";
import { inject } from "vitest";

export const FIRST_LOAD_BUDGET_BYTES = 350_000;

/** The script that a page has fetched once home and chat are usable, compressed. */
export async function measureFirstLoad(page: Page) {
  // The hidden chat follows the home screen unasked, so it counts.
  await page.locator("[data-view=chat] textarea").waitFor({ state: "attached" });
  const loaded = await page.evaluate(() => performance.getEntriesByType("resource").map(({ name }) => name));
  const paths = new Set(loaded.map((url) => new URL(url).pathname).filter((path) => path.endsWith(".js")));
  const files = Array.from(paths, (path) => readFileSync(join(inject("outDir"), "renderer", path), "utf8"));
  return { files, bytes: files.reduce((sum, code) => sum + gzipSync(code).length, 0) };
}
