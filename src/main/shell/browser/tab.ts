import type { BrowserProcess } from "./browser-process";
import type { Session } from "./protocol";
import { startFailure } from "./start-failure";

const START_TIMEOUT_MS = 60_000;

/** The one page of a browser. */
export interface Tab {
  browser: BrowserProcess;
  session: Session;
  /** Names the page as a target, and also its main frame. */
  id: string;
}

/** Finds the page that the browser opens with. Any other is closed before it shows, and the browser ends with this one. */
export function adoptTab(browser: BrowserProcess): Promise<Tab> {
  const { session } = browser;
  let tab: Tab | undefined;

  session.on("Target.detachedFromTarget", ({ targetId }) => {
    if (targetId === tab?.id) void browser.close();
  });

  return new Promise((resolve, reject) => {
    const timer = setTimeout(browser.close, START_TIMEOUT_MS);
    void browser.ended.then(async ({ detail }) => {
      clearTimeout(timer);
      if (!tab) reject(await startFailure("app.browserEnded", { detail }));
    });

    session.on("Target.attachedToTarget", ({ sessionId, targetInfo: { targetId, url } }) => {
      if (tab && !url.startsWith("devtools:")) return session.post("Target.closeTarget", { targetId });
      session.child(sessionId).post("Runtime.runIfWaitingForDebugger");
      tab ??= { browser, session: session.child(sessionId), id: targetId };
      clearTimeout(timer);
      resolve(tab);
    });
    session.post("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: "page" }],
    });
  });
}
