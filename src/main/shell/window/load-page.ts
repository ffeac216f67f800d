/*
 * Brings the application's page up in a tab. The page's first request stays held until the stage's
 * server gets its routes, which leaves time to put the page script, the guards, the permissions
 * and the download handling in place. After that it waits for the page to arrive and then for the
 * window to be placed, and a failure of either fails the load.
 */
import { DEV_SERVER_URL } from "@main/util/installation";
import { BRIDGE_LAYOUT } from "@shared/bridge/bridge-layout";
import { SCHEME_ORIGIN } from "@shared/shell/page-boot";
import type { Stage } from "../browser/stage";
import type { Tab } from "../browser/tab";
import { HTML_PREVIEW_ORIGIN, PDF_PREVIEW_ORIGIN, type Previews } from "../previews/previews";
import { APP_ORIGIN } from "../renderer-origin";
import { appSite } from "../server/app-site";
import type { Routes, Site } from "../server/loopback-server";
import { schemeSite } from "../server/scheme-site";
import { type OnSocket, openPageDoor } from "../transport/page-door";
import type { WindowOptions } from "../window-types";
import { paintBackground } from "./background";
import { reloadAfterCrash } from "./crash-recovery";
import { handleDownloads } from "./downloads";
import { loadInjectedScript } from "./injected-script";
import { createDocumentGuard, guardUnload } from "./navigation";
import { untilPageArrived } from "./page-arrival";
import { grantPermissions } from "./permissions";
import { prepareSubtargets } from "./subtargets";
import type { WindowEnvironment } from "./window-environment";

interface PageSetUp {
  options: WindowOptions;
  environment: WindowEnvironment;
  previews: Previews;
  onSocket: OnSocket;
  onCloseRequested(): void;
  /** Begun while the first request is still held; the page does not wait for it. */
  place(tab: Tab): Promise<void>;
}

/** Puts every script and guard in place, and only then lets the browser have the page. */
export async function loadPage(stage: Stage, setUp: PageSetUp): Promise<void> {
  const { options, environment, previews } = setUp;
  // None of these needs another, so they run side by side, and the first to fail ends the load.
  // Without `readKeptTexts` the fourth result is undefined and becomes an empty list.
  const [script, door, tab, keptTexts = []] = await Promise.all([
    loadInjectedScript(),
    openPageDoor(setUp.onSocket),
    stage.tab,
    options.readKeptTexts?.(),
  ]);
  const { session } = tab;
  const { platform } = process;
  const schemes = schemeSite(environment.schemes);
  // Only the page's role gets the socket door's secret and the kept texts. The preview and worker
  // scripts below are built from the same source without them.
  const pageScript = script({
    role: "page",
    origin: APP_ORIGIN,
    secret: door.secret,
    title: options.title,
    platform,
    layout: BRIDGE_LAYOUT,
    schemeRoute: schemes.route,
    keptTexts,
    reportChanges: environment.picturePath !== undefined,
  });

  // One guard serves the page's session and those of its subtargets, so they share its memory of
  // which frames hold a preview.
  const guardDocuments = createDocumentGuard(tab, previews, stage.server.credentials);
  guardUnload(tab, setUp.onCloseRequested);
  reloadAfterCrash(tab);
  const placed = setUp.place(tab);
  const prepared = Promise.all([
    session.send("Page.enable"),
    session.send("Page.addScriptToEvaluateOnNewDocument", { source: pageScript }),
    guardDocuments(session),
    prepareSubtargets(session, {
      previewScript: script({ role: "preview", platform }),
      workerScript: script({ role: "worker", schemeRoute: schemes.route }),
      guardDocuments,
      onKey: environment.onKey,
    }),
    paintBackground(tab, options.backgroundColor),
    grantPermissions(tab, options.permissions),
    handleDownloads(tab, environment.downloads),
  ]);

  // Both preview origins lead to the same site. `mayGoOut` is also what the document guard asks,
  // so the routes and the guard follow one decision.
  const routes: Routes = {
    sites: new Map<string, Site>([
      [
        APP_ORIGIN,
        appSite({
          iconPath: options.iconPath,
          devServerUrl: DEV_SERVER_URL,
          acceptSocket: door.acceptSocket,
        }),
      ],
      [SCHEME_ORIGIN, schemes],
      [HTML_PREVIEW_ORIGIN, previews],
      [PDF_PREVIEW_ORIGIN, previews],
    ]),
    mayGoOut: previews.mayGoOut,
  };
  // Waited for later: a page that doesn't arrive is also why it can't be placed.
  placed.catch(() => {});
  // The page script runs only in documents created after it is registered, so serving any earlier
  // could give a page without its bridge.
  await prepared;
  stage.server.serve(routes);
  await untilPageArrived(tab);
  // The empty catch above only marks the promise as handled; a failed placement still rejects
  // here.
  await placed;
}
