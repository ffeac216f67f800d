import { appLog } from "@main/log/app-log";
import type { NotificationOptions } from "@main/shell/desktop-types";
import type { Shell } from "@main/shell/shell";

/** Where the desktop has notifications. One that can't be shown is logged and stops nothing. */
export async function showNotification(
  { notifications }: Shell,
  options: NotificationOptions,
): Promise<void> {
  try {
    if (await notifications.isSupported()) {
      await notifications.show({ ...options, iconPath: options.iconPath || undefined });
    }
  } catch (error) {
    appLog.warn("notifications", "Failed to show desktop notification", error);
  }
}
