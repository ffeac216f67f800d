/*
 * Turns each report of a damaged file into a log warning and a desktop notification. The returned
 * function ends the subscription; start-up hands it to the will-quit event.
 */
import { basename } from "node:path";
import { appLog } from "@main/log/app-log";
import type { Shell } from "@main/shell/shell";
import { damagedFiles } from "@main/storage/damaged-files";
import { t } from "@shared/i18n/translate";
import type { Unsubscribe } from "@shared/util/emitter";
import { getAppIconPath } from "./app-icon";
import { showNotification } from "./show-notification";

/** The user would otherwise only find that their tags, rules or workspaces are gone. */
export function tellOfDamagedFiles(shell: Shell): Unsubscribe {
  return damagedFiles.on((path, copy) => {
    // Shortens the path for both messages: `/data/tags.json` becomes `tags.json`, while `copy` is
    // shown as it came.
    const name = basename(path);
    appLog.warn("storage", `${name} could not be read; its old content is kept in ${copy}`);
    void showNotification(shell, {
      title: t("notifications.damagedFileTitle"),
      body: t("notifications.damagedFileBody", { name, copy }),
      iconPath: getAppIconPath(),
    });
  });
}
