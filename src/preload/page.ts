import type { PageBoot } from "@shared/shell/page-boot";
import { createBridge, type SystemFacts } from "./bridge";
import { trackFilePaths } from "./file-paths";
import { guardPage } from "./guards/page-guards";
import { connectToHost } from "./host-link";
import { restoreKeptTexts } from "./kept-texts";
import { showNotifications } from "./notifications";
import { definePreviewElement } from "./preview-element";
import { routeSchemes } from "./scheme-fetch";
import { reportChanges, reportFocus, reportMenuChoices, reportResizes } from "./window-reports";

export function setUpPage(boot: PageBoot): void {
  restoreKeptTexts(boot.keptTexts);
  const link = connectToHost(boot.secret);
  const system: SystemFacts = {
    getPathForFile: trackFilePaths(link),
    platform: boot.platform as SystemFacts["platform"],
  };
  Object.defineProperty(window, "oruDesktop", {
    value: createBridge(boot.layout, link, system),
    enumerable: true,
  });

  guardPage(link, boot.platform);
  routeSchemes(boot.schemeRoute);
  definePreviewElement(link);
  showNotifications(link);
  reportFocus(link);
  reportMenuChoices(link);
  reportResizes(link);
  if (boot.reportChanges) reportChanges(link);
  addEventListener("DOMContentLoaded", () => {
    document.title = boot.title;
  });
}
