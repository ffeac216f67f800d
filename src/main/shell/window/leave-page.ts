import { setTimeout } from "node:timers/promises";
import type { Session } from "../browser/protocol";

/** A page that hangs doesn't keep the window open. */
const LEAVE_TIMEOUT_MS = 1_000;

/** Lets the page store what it still holds. A browser that is told to close gives it no time for that. */
export async function leavePage(session: Session): Promise<void> {
  const left = session.send("Runtime.evaluate", { expression: 'dispatchEvent(new Event("pagehide"))' });
  await Promise.race([left, setTimeout(LEAVE_TIMEOUT_MS)]).catch(() => {});
}
