import { join } from "node:path";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { findBrowsers, type InstalledBrowser } from "./find-browser.mjs";

const LAST_BROWSER_FILE = "last-browser.json";

/** The program that showed a page last; a dialog, whose profile is new, begins with it too. */
let last: unknown;

/** The browsers to try, first the one that worked last time. */
export async function browsersInTurn(profileDir: string): Promise<InstalledBrowser[]> {
  const browsers = findBrowsers();
  if (browsers.length > 1) last ??= await readJsonFile(join(profileDir, LAST_BROWSER_FILE));
  return browsers.sort((a, b) => Number(b.program === last) - Number(a.program === last));
}

export async function rememberBrowser(profileDir: string, { program }: InstalledBrowser): Promise<void> {
  if (program === last) return;
  last = program;
  await writeJsonFile(join(profileDir, LAST_BROWSER_FILE), program);
}
