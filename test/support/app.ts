// The built application in a real browser. Whatever a test launches is ended with the test (or its file).
import { type ChildProcess, spawn } from "node:child_process";
import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowsers } from "@main/shell/browser/find-browser.mjs";
import { APP_ORIGIN } from "@main/shell/renderer-origin";
import type { Page } from "playwright-core";
import { afterAll, inject, onTestFinished, TestRunner, vi } from "vitest";
import { type AttachOptions, attachToPage, portFile, START_TIMEOUT_MS } from "./attach";
import { type Display, startDisplay } from "./display";
import { processesNaming } from "./processes";
import { tempDir } from "./sandbox";

const QUIT_TIMEOUT_MS = 10_000;

export interface LaunchOptions extends Pick<AttachOptions, "ignoreNetwork"> {
  /** A folder to open, as the launcher would. */
  workspace?: string;
  /** Written to settings.json before the start. */
  settings?: Record<string, unknown>;
  env?: NodeJS.ProcessEnv;
  dataDir?: string;
  home?: string;
  /** Headless unless true (an X server of its own) or a display from `startDisplay`. Only there is focus true to life. */
  display?: boolean | Display;
  /** Another build than this run's. */
  outDir?: string;
}

export interface HostProcess {
  process: ChildProcess;
  dataDir: string;
  home: string;
  display: Display | undefined;
  /** The exit code; null when a signal ended it. */
  exited: Promise<number | null>;
  /** All that the host has written to its standard output and error. */
  output(): string;
  /** Quits as a signal does, and resolves with the exit code. */
  quit(): Promise<number | null>;
}

export interface App extends HostProcess {
  page: Page;
  /** Uncaught errors and `console.error`s of the page. */
  pageErrors: string[];
  /** Quits, and starts again on the same home, data folder and display. */
  restart(options?: LaunchOptions): Promise<App>;
}

const fileCleanUps: (() => unknown)[] = [];
const profiles = new Set<string>();
afterAll(async () => {
  for (const cleanUp of fileCleanUps.reverse()) await cleanUp();
  // A browser may outlive its host by a moment, and its profile can't be removed while it still writes there.
  const isInUse = (profile: string) => processesNaming(profile).length > 0;
  await vi.waitUntil(() => ![...profiles].some(isInUse), { timeout: QUIT_TIMEOUT_MS });
});

function whenDone(cleanUp: () => void | Promise<void>) {
  if (TestRunner.getCurrentTest()) onTestFinished(cleanUp);
  else fileCleanUps.push(cleanUp);
}

/** The real browser, with a port for Playwright beside the host's pipe. */
export function debuggableBrowser(): string {
  const wrapper = join(tempDir("bin"), "browser");
  // The test's own PATH: a host may be given one without any program.
  const command = `PATH="${process.env.PATH}" exec "${findBrowsers()[0]?.program}" --remote-debugging-port=0 "$@"`;
  writeFileSync(wrapper, `#!/bin/sh\n${command}\n`, { mode: 0o755 });
  return wrapper;
}

async function ownDisplay(): Promise<Display> {
  const display = await startDisplay();
  whenDone(display.stop);
  return display;
}

export const profileOf = (dataDir: string) => join(dataDir, "browser-profile");

/** Only starts the host: for a second instance, or a start that is meant to fail. */
export async function spawnHost(options: LaunchOptions = {}): Promise<HostProcess> {
  const { home = tempDir("home"), dataDir = tempDir("data"), outDir = inject("outDir") } = options;
  const display = options.display === true ? await ownDisplay() : options.display || undefined;
  profiles.add(profileOf(dataDir));
  if (options.settings) writeFileSync(join(dataDir, "settings.json"), JSON.stringify(options.settings));

  const child = spawn(process.execPath, [join(outDir, "main", "index.js")], {
    cwd: home,
    env: {
      ...process.env,
      HOME: home,
      DISPLAY: display?.name,
      // Without an address, programs on a display would start a session bus and leave it running.
      DBUS_SESSION_BUS_ADDRESS: "disabled:",
      ORU_DESKTOP_USER_DATA_DIR: dataDir,
      ORU_DESKTOP_WORKSPACE: options.workspace,
      ORU_DESKTOP_BROWSER: debuggableBrowser(),
      ...options.env,
    },
  });
  let output = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk) => {
      output += chunk;
    });
  }
  const exited = new Promise<number | null>((resolve) => child.on("exit", resolve));

  async function quit() {
    child.kill("SIGTERM");
    const timer = setTimeout(() => child.kill("SIGKILL"), QUIT_TIMEOUT_MS);
    return exited.finally(() => clearTimeout(timer));
  }
  whenDone(async () => void (await quit()));
  return { process: child, dataDir, home, display, exited, output: () => output, quit };
}

/** Starts the application with an empty home and data folder, and resolves when its page has loaded. */
export async function launchApp(options: LaunchOptions = {}): Promise<App> {
  if (options.dataDir) rmSync(portFile(profileOf(options.dataDir)), { force: true });
  const host = await spawnHost(options);
  const page = await Promise.race([
    attachToPage(profileOf(host.dataDir), {
      ignoreNetwork: options.ignoreNetwork,
      realFocus: host.display !== undefined,
    }),
    host.exited.then((code) => Promise.reject(new Error(`The host ended with ${code}:\n${host.output()}`))),
  ]);
  const pageErrors: string[] = [];
  page.on("pageerror", (error) => pageErrors.push(error.stack ?? error.message));
  page.on("console", (message) => message.type() === "error" && pageErrors.push(message.text()));
  await page.waitForURL(`${APP_ORIGIN}/**`, { timeout: START_TIMEOUT_MS });

  const { dataDir, home, display } = host;
  return {
    ...host,
    page,
    pageErrors,
    async restart(changes) {
      await host.quit();
      return launchApp({ env: options.env, outDir: options.outDir, dataDir, home, display, ...changes });
    },
  };
}
