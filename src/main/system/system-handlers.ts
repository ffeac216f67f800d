import { resolve } from "node:path";
import type { IpcContext } from "@main/ipc/context";
import { activityStatsStore } from "@main/sessions/activity-stats";
import type { OpenDialogOptions } from "@main/shell/desktop-types";
import type { ShellWindow } from "@main/shell/window-types";
import { t } from "@shared/i18n/translate";
import { readPathKind } from "./path-kind";
import { isWebUrl } from "./web-url";

export function registerSystemHandlers({ handle, shell, approvedAttachmentPaths }: IpcContext): void {
  const asking = new Set<ShellWindow>();
  /** One dialog for a window: the second click of a double click arrives before the first has shown its own. */
  async function pick(parent: ShellWindow, options: OpenDialogOptions): Promise<string[]> {
    if (asking.has(parent)) return [];
    asking.add(parent);
    return shell.dialogs.open({ ...options, parent }).finally(() => asking.delete(parent));
  }

  handle("system:open-dialog", async (options, caller) => {
    const { mode, ...rest } = options ?? {};
    const kind = mode === "either" ? "either" : "folder";
    const [path] = await pick(caller.page.window, { ...rest, kind });
    return path ?? null;
  });

  handle("system:open-attachment-dialog", async (options, caller) => {
    const paths = await pick(caller.page.window, { ...options, kind: "files" });
    for (const path of paths) approvedAttachmentPaths.add(resolve(path));
    return paths;
  });

  handle("system:get-path", (name) => shell.app.getPath(name));
  handle("system:path-kind", (path) => readPathKind(path));

  handle("system:open-external", (url) => {
    if (!isWebUrl(url)) throw new Error(t("errors.system.externalUrlHttpOnly"));
    return shell.opener.openUrl(url);
  });

  handle("system:get-version", () => shell.app.version);
  handle("activity:get-stats", () => activityStatsStore.computeStats());
}
