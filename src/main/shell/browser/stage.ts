import { type LoopbackServer, openLoopbackServer } from "../server/loopback-server";
import { type BrowserEnd, launchBrowser } from "./browser-process";
import type { BrowserOptions } from "./switches";
import { adoptTab, type Tab } from "./tab";

/** A browser with one page, and the server that is all the network it has. */
export interface Stage {
  pid: number | undefined;
  server: LoopbackServer;
  tab: Promise<Tab>;
  ended: Promise<BrowserEnd>;
  close(): Promise<void>;
}

/** Resolves once the browser is on its way. Its first request waits until the server is told what to serve. */
export async function openStage(options: Omit<BrowserOptions, "proxyPort">): Promise<Stage> {
  const server = await openLoopbackServer();
  try {
    const browser = await launchBrowser({ ...options, proxyPort: server.port });
    const tab = adoptTab(browser);
    // Whoever takes the stage hears of a failure, and that may be later.
    tab.catch(() => {});
    const ended = browser.ended.finally(server.close);
    return { pid: browser.pid, server, tab, ended, close: browser.close };
  } catch (error) {
    server.close();
    throw error;
  }
}
