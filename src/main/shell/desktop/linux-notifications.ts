import { escapeMarkup } from "@main/util/markup";
import { runProgram } from "@main/util/run-program";
import type { NotificationOptions, Notifications } from "../desktop-types";
import type { NotificationServer } from "./bus/notification-server";
import { NOTIFICATION_CLICK_WAIT_MS, QUERY_TIMEOUT_MS } from "./limits";

/** The program stays until the notification is gone, so one that hasn't failed early has shown it. */
function showWithNotifySend(appName: string, { title, body, iconPath, onClick }: NotificationOptions) {
  const args = [
    `--app-name=${appName}`,
    ...(iconPath ? [`--icon=${iconPath}`] : []),
    ...(onClick ? [`--action=default=${appName}`, "--wait"] : []),
    "--",
    title,
    escapeMarkup(body),
  ];
  return new Promise<void>((resolve, reject) => {
    setTimeout(resolve, QUERY_TIMEOUT_MS).unref();
    runProgram("notify-send", args, {
      timeoutMs: NOTIFICATION_CLICK_WAIT_MS,
      // Without a notification server it complains, and then waits all the same.
      onSpawn: (child) => child.stderr?.once("data", () => child.kill()),
    }).then(({ exitCode, stdout, stderr }) => {
      if (exitCode !== 0) return reject(new Error(stderr));
      resolve();
      if (stdout.trim() === "default") onClick?.();
    }, reject);
  });
}

/** The desktop's notification server, else `notify-send`, else what the window itself can show. */
export function createLinuxNotifications(appName: () => string, lastResort: Notifications) {
  let server: Promise<NotificationServer> | undefined;

  function dispose(): void {
    void server?.then(({ close }) => close()).catch(() => {});
    server = undefined;
  }

  async function showOnServer(options: NotificationOptions): Promise<void> {
    server ??= import("./bus/notification-server").then((bus) => bus.connectNotificationServer(appName()));
    try {
      await (await server).show(options);
    } catch (error) {
      // The next notification connects anew; the server may be back by then.
      dispose();
      throw error;
    }
  }

  const notifications: Notifications = {
    isSupported: async () => true,
    show: (options) =>
      showOnServer(options)
        .catch(() => showWithNotifySend(appName(), options))
        .catch(() => lastResort.show(options)),
  };
  return { notifications, dispose };
}
