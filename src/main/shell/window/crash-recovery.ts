import type { Tab } from "../browser/tab";
import { warn } from "../warn";

/** A page that keeps crashing is reloaded no more often than this. */
const RELOAD_INTERVAL_MS = 3000;

export function reloadAfterCrash({ session }: Tab): void {
  let nextReloadAt = 0;
  session.on("Inspector.targetCrashed", () => {
    warn("The page crashed and is reloaded");
    const wait = Math.max(0, nextReloadAt - Date.now());
    nextReloadAt = Date.now() + wait + RELOAD_INTERVAL_MS;
    setTimeout(() => session.post("Page.reload"), wait).unref();
  });
}
