import { readFileSync } from "node:fs";
import { readlink, rm } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { sendSignal } from "@main/util/reaper";

/** A link that a browser keeps in its profile, to "<machine name>-<process id>". */
const LOCK_LINK = "SingletonLock";
const CHECKS = 400;
const CHECK_MS = 25;

function usesProfile(pid: number, profileDir: string): boolean {
  if (process.platform !== "linux") return sendSignal(pid, 0);
  try {
    // After a power cut the id may be another program's.
    return readFileSync(`/proc/${pid}/cmdline`, "utf8").includes(profileDir);
  } catch {
    return false;
  }
}

/** The browser of a killed host takes a moment to end, and a new one would refuse the profile until then. */
export async function waitForProfile(profileDir: string): Promise<void> {
  const link = join(profileDir, LOCK_LINK);
  const pid = /-(\d+)$/.exec(await readlink(link).catch(() => ""))?.[1];
  if (!pid) return;
  for (let check = 0; check < CHECKS; check++) {
    // The browser would not clear a lock from before the machine changed its name.
    if (!usesProfile(Number(pid), profileDir)) return rm(link, { force: true });
    await delay(CHECK_MS);
  }
}
