import { errorMessage } from "@shared/util/errors";
import { type LoopbackServer, openLoopbackServer } from "../server/loopback-server";
import { browsersInTurn, rememberBrowser } from "./browser-choice";
import { type BrowserEnd, launchBrowser } from "./browser-process";
import type { InstalledBrowser } from "./find-browser.mjs";
import { startFailure } from "./start-failure";
import type { BrowserOptions } from "./switches";
import { adoptTab, type Tab } from "./tab";

/** A browser with one page, and the server that is all the network it has. */
export interface Stage {
  /** Changes while one browser after another is tried. */
  readonly pid: number | undefined;
  server: LoopbackServer;
  tab: Promise<Tab>;
  ended: Promise<BrowserEnd>;
  close(): Promise<void>;
}

/**
 * Resolves once a browser is on its way; if that one can't show the page, the next is tried. The first request waits until
 * the server is told what to serve.
 */
export async function openStage(options: Omit<BrowserOptions, "proxyPort">): Promise<Stage> {
  const { profileDir } = options;
  const candidates = await browsersInTurn(profileDir);
  if (!candidates[0]) {
    const program = process.env.ORU_DESKTOP_BROWSER;
    throw await (program
      ? startFailure("app.browserMisnamed", { program })
      : startFailure("app.browserMissing"));
  }
  const server = await openLoopbackServer();
  let pid: number | undefined;
  let isClosed = false;

  async function launch(installed: InstalledBrowser) {
    const browser = await launchBrowser(installed, { ...options, proxyPort: server.port });
    pid = browser.pid;
    return browser;
  }
  let launched = launch(candidates[0]);

  async function findTab(): Promise<Tab> {
    const failures: string[] = [];
    for (const [index, installed] of candidates.entries()) {
      if (isClosed) break;
      if (index > 0) launched = launch(installed);
      try {
        const tab = await adoptTab(await launched);
        if (candidates.length > 1) rememberBrowser(profileDir, installed).catch(() => {});
        return tab;
      } catch (error) {
        failures.push(`${installed.program}: ${errorMessage(error)}`);
      }
    }
    throw await startFailure("app.browserEnded", { detail: failures.join("\n") });
  }

  const tab = findTab();
  const ended = tab.then(({ browser }) => browser.ended).finally(server.close);
  // Whoever takes the stage hears of a failure, and that may be later.
  for (const promise of [tab, ended]) promise.catch(() => {});
  await launched.catch(() => {});
  return {
    get pid() {
      return pid;
    },
    server,
    tab,
    ended,
    async close() {
      isClosed = true;
      await launched.then(
        (browser) => browser.close(),
        () => {},
      );
    },
  };
}
