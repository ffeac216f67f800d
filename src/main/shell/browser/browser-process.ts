import { spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";
import type { InstalledBrowser } from "./find-browser.mjs";
import { openProfile } from "./profile";
import { connectProtocol, type Session } from "./protocol";
import { type BrowserOptions, browserArguments } from "./switches";

const CLOSE_TIMEOUT_MS = 5000;
const KEPT_ERROR_OUTPUT = 1500;
/** Every browser complains of a session bus that isn't there, and no start fails for that. */
const BUS_COMPLAINT = /^.*:dbus\/.*\n/gm;
/** It then shows a window that nobody can control. */
export const FORBIDS_CONTROL = "remote debugging is disallowed";

export interface BrowserEnd {
  /** Nobody had closed it. */
  isCrash: boolean;
  /** Its exit code, or the signal that ended it. */
  status: string;
  /** The last it said. */
  detail: string;
}

export interface BrowserProcess {
  readonly pid: number | undefined;
  readonly session: Session;
  /** As the browser itself has to be told it. */
  readonly profileDir: string;
  readonly ended: Promise<BrowserEnd>;
  /** Gracefully, since local storage is written late; by force if that takes too long. */
  close(): Promise<void>;
}

export async function launchBrowser(
  { program, snap }: InstalledBrowser,
  options: BrowserOptions,
): Promise<BrowserProcess> {
  const profileDir = await openProfile(options.profileDir, snap);
  const child = spawn(program, browserArguments({ ...options, profileDir }), {
    stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
    // Ctrl+C in a terminal must reach only the host. The browser still ends with it: the pipe closes.
    detached: process.platform !== "win32",
    env: {
      ...process.env,
      CHROME_CONFIG_HOME: profileDir,
      // On Mesa's software Vulkan driver the window stays white.
      VK_LOADER_DRIVERS_DISABLE: "*lvp*",
    },
  });
  const session = connectProtocol(child.stdio[3] as Writable, child.stdio[4] as Readable);

  let isClosing = false;
  let errorOutput = "";
  child.stderr?.on("data", (chunk) => {
    errorOutput = (errorOutput + chunk).replace(BUS_COMPLAINT, "").slice(-KEPT_ERROR_OUTPUT);
    if (errorOutput.includes(FORBIDS_CONTROL)) kill();
  });

  function kill() {
    try {
      if (child.pid && process.platform !== "win32") process.kill(-child.pid, "SIGKILL");
      else child.kill();
    } catch {
      // Nothing of it was left.
    }
  }

  const ended = new Promise<BrowserEnd>((resolve) => {
    const end = (status: string, detail: string) => resolve({ isCrash: !isClosing, status, detail });
    child.on("error", (error) => end("not started", error.message));
    child.on("exit", (code, signal) => {
      kill();
      const status = String(signal ?? code);
      setImmediate(() => end(status, errorOutput.trim() || status));
    });
  });

  async function close() {
    isClosing = true;
    session.post("Browser.close");
    const timer = setTimeout(kill, CLOSE_TIMEOUT_MS);
    await ended;
    clearTimeout(timer);
  }

  return { pid: child.pid, session, profileDir, ended, close };
}
