import { type BrowserProcess, FORBIDS_CONTROL } from "./browser-process";
import type { Session } from "./protocol";
import { startFailure } from "./start-failure";

const START_TIMEOUT_MS = 60_000;
/** The first that tells a reload from the user closing the window (`Page.frameStartedNavigating`). */
const OLDEST_VERSION = 134;
const PAGES = [{ type: "page" }];

/** The one page of a browser. */
export interface Tab {
  browser: BrowserProcess;
  session: Session;
  /** Names the page as a target, and also its main frame. */
  id: string;
}

/**
 * Finds the page that the browser opens with. Any other is closed before it shows, and the browser ends with this one.
 * Fails with the reason once a browser that can't show the window has ended.
 */
export function adoptTab(browser: BrowserProcess): Promise<Tab> {
  const { session } = browser;
  let tab: Tab | undefined;

  session.on("Target.detachedFromTarget", ({ targetId }) => {
    if (targetId === tab?.id) void browser.close();
  });

  return new Promise((resolve, reject) => {
    let reason: Promise<Error> | undefined;
    function refuse(...failure: Parameters<typeof startFailure>) {
      reason ??= startFailure(...failure);
      void browser.close();
    }
    const timer = setTimeout(() => refuse("app.browserSilent"), START_TIMEOUT_MS);
    void browser.ended.then(async ({ detail }) => {
      clearTimeout(timer);
      if (detail.includes(FORBIDS_CONTROL)) reason = startFailure("app.browserForbidden");
      reject(await (reason ?? new Error(detail)));
    });

    const isNewEnough = session.send("Browser.getVersion").then(
      ({ product }) => {
        const version = product.split("/").at(-1) ?? "";
        const isOld = Number.parseInt(version, 10) < OLDEST_VERSION;
        if (isOld) refuse("app.browserTooOld", { version, oldest: OLDEST_VERSION });
        return !isOld;
      },
      () => false,
    );

    session.on("Target.attachedToTarget", ({ sessionId, targetInfo: { targetId, url } }) => {
      if (tab && !url.startsWith("devtools:")) return session.post("Target.closeTarget", { targetId });
      session.child(sessionId).post("Runtime.runIfWaitingForDebugger");
      if (tab) return;
      const found = { browser, session: session.child(sessionId), id: targetId };
      tab = found;
      clearTimeout(timer);
      void isNewEnough.then((isIt) => isIt && resolve(found));
    });
    // A policy can also let the browser be controlled, but none of its pages.
    session.on("Target.targetCreated", async ({ targetInfo: { targetId } }) => {
      const isAttached = await session.send("Target.getTargetInfo", { targetId }).then(
        ({ targetInfo }) => targetInfo.attached,
        () => true,
      );
      if (!tab && !isAttached) refuse("app.browserForbidden");
    });
    session.post("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: PAGES,
    });
    session.post("Target.setDiscoverTargets", { discover: true, filter: PAGES });
  });
}
