import { rmSync, statSync, utimesSync, writeFileSync } from "node:fs";
import { setTimeout as delay } from "node:timers/promises";

const TOUCH_MS = 500;
const ABANDONED_AFTER_MS = 5000;

function tryLock(path) {
  try {
    writeFileSync(path, "", { flag: "wx" });
    return true;
  } catch (error) {
    if (error.code === "EEXIST") return false;
    throw error;
  }
}

/** Its holder keeps touching a lock, so one that a killed process left is known by its standing still. */
async function waitForRelease(path) {
  const touchedAt = () => statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  let last = touchedAt();
  let since = performance.now();
  while (last !== undefined) {
    await delay(TOUCH_MS);
    const now = touchedAt();
    if (now !== last) since = performance.now();
    else if (performance.now() - since > ABANDONED_AFTER_MS) return rmSync(path, { force: true });
    last = now;
  }
}

/** Resolves with the function that releases it; the end of this process does, too. */
export async function takeLock(path, onWaiting) {
  if (!tryLock(path)) {
    onWaiting();
    do await waitForRelease(path);
    while (!tryLock(path));
  }
  const touching = setInterval(() => utimesSync(path, new Date(), new Date()), TOUCH_MS);
  function release() {
    clearInterval(touching);
    process.off("exit", release);
    rmSync(path, { force: true });
  }
  process.on("exit", release);
  return release;
}
