import type { ShellApp } from "./app-types";
import type {
  Dialogs,
  GlobalShortcuts,
  LoginItem,
  Notifications,
  Opener,
  SecureStrings,
  Trays,
} from "./desktop-types";
import type { ShellIpc } from "./ipc-types";
import type { ShellWindows } from "./window-types";

/** Everything the host asks of the desktop. Nothing outside this folder knows what stands behind it. */
export interface Shell {
  app: ShellApp;
  ipc: ShellIpc;
  windows: ShellWindows;
  dialogs: Dialogs;
  opener: Opener;
  notifications: Notifications;
  trays: Trays;
  shortcuts: GlobalShortcuts;
  secrets: SecureStrings;
  loginItem: LoginItem;
}
