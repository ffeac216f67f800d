import type { BrowserEnd } from "../browser/browser-process";
import { startFailure } from "../browser/start-failure";
import type { Tab } from "../browser/tab";
import { warn } from "../warn";

/** A page that keeps crashing is reloaded no more often than this. */
const RELOAD_INTERVAL_MS = 3000;
const MAX_BROWSER_CRASHES = 3;
const CRASH_MEMORY_MS = 60_000;

export function reloadAfterCrash({ session }: Tab): void {
  let nextReloadAt = 0;
  session.on("Inspector.targetCrashed", () => {
    warn("The page crashed and is reloaded");
    const wait = Math.max(0, nextReloadAt - Date.now());
    nextReloadAt = Date.now() + wait + RELOAD_INTERVAL_MS;
    setTimeout(() => session.post("Page.reload"), wait).unref();
  });
}

/** Returns what notes each crash of the browser. It fails at the third in a minute: another would do no better. */
export function createCrashLimit(): (end: BrowserEnd) => Promise<void> {
  let crashes: number[] = [];
  return async ({ status, detail }) => {
    warn(`The browser crashed (${status})`, detail);
    const now = performance.now();
    crashes = [...crashes.filter((at) => now - at < CRASH_MEMORY_MS), now];
    if (crashes.length >= MAX_BROWSER_CRASHES) throw await startFailure("app.browserCrashed");
  };
}
