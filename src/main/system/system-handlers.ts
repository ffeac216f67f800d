import { resolve } from "node:path";
import type { IpcContext } from "@main/ipc/context";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { t } from "@shared/i18n/translate";
import { readPathKind } from "./path-kind";
import { isWebUrl } from "./web-url";

/** So soon after a page was opened, the same address is the second click of a double click. */
const DOUBLE_CLICK_MS = 500;

export function registerSystemHandlers({ handle, shell, approvedAttachmentPaths }: IpcContext): void {
  handle("system:open-dialog", async (options, caller) => {
    const { mode, ...rest } = options ?? {};
    const kind = mode === "either" ? "either" : "folder";
    const [path] = await shell.dialogs.open({ ...rest, kind, parent: caller.page.window });
    return path ?? null;
  });

  handle("system:open-attachment-dialog", async (options, caller) => {
    const paths = await shell.dialogs.open({ ...options, kind: "files", parent: caller.page.window });
    for (const path of paths) approvedAttachmentPaths.add(resolve(path));
    return paths;
  });

  handle("system:get-path", (name) => shell.app.getPath(name));
  handle("system:path-kind", (path) => readPathKind(path));

  let last = { url: "", at: 0, opening: Promise.resolve() };
  handle("system:open-external", (url) => {
    if (!isWebUrl(url)) throw new Error(t("errors.system.externalUrlHttpOnly"));
    const at = performance.now();
    if (url !== last.url || at - last.at > DOUBLE_CLICK_MS)
      last = { url, at, opening: shell.opener.openUrl(url) };
    return last.opening;
  });

  handle("system:get-version", () => shell.app.version);
  handle("activity:get-stats", () => activityStatsStore.computeStats());
}
