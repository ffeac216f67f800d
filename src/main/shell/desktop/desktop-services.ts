import type { Dialogs, Notifications, Trays } from "../desktop-types";
import type { ShellWindow } from "../window-types";
import { createSystemDialogs } from "./dialogs/system-dialogs";
import { createLinuxNotifications } from "./linux-notifications";
import { loginItem } from "./login-item";
import { opener } from "./opener";
import { createSecureStrings } from "./secure-strings";

interface DesktopOptions {
  appName(): string;
  secureStorageName(): string;
  /** For machines without a dialog program. */
  loadFallbackDialogs(): Promise<Dialogs>;
  /** For systems without a notification service that a plain program can reach. */
  pageNotifications: Notifications;
  nativeWindowId(window: ShellWindow): number | undefined;
}

const trays: Trays = {
  async create(options) {
    if (process.platform !== "linux") throw new Error("This system offers no tray to a plain program");
    const { createStatusNotifier } = await import("./bus/status-notifier");
    return createStatusNotifier(options);
  },
};

/** The parts of the shell that come from the operating system rather than from the window. */
export function createDesktopServices(options: DesktopOptions) {
  const { notifications, dispose } =
    process.platform === "linux"
      ? createLinuxNotifications(options.appName, options.pageNotifications)
      : { notifications: options.pageNotifications, dispose() {} };
  return {
    dialogs: createSystemDialogs(options.loadFallbackDialogs, options.nativeWindowId),
    secrets: createSecureStrings(options.secureStorageName),
    opener,
    notifications,
    trays,
    loginItem,
    dispose,
  };
}
