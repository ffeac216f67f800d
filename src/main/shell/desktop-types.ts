import type { ShellWindow } from "./window-types";

export interface FileFilter {
  name: string;
  extensions: string[];
}

interface DialogOptions {
  title?: string;
  parent?: ShellWindow | null;
}

export interface OpenDialogOptions extends DialogOptions {
  /** "either" is files and folders on macOS, files elsewhere. */
  kind: "folder" | "file" | "files" | "either";
  defaultPath?: string;
  filters?: FileFilter[];
}

export interface SaveDialogOptions extends DialogOptions {
  defaultPath?: string;
  filters?: FileFilter[];
}

export interface WarningOptions extends DialogOptions {
  message: string;
  confirmLabel: string;
  /** The default, and what Escape means. */
  cancelLabel: string;
}

/** A dialog that can't be shown fails; it never answers as if it had been cancelled. */
export interface Dialogs {
  /** The chosen paths; none when cancelled, or while another such dialog is open. */
  open(options: OpenDialogOptions): Promise<string[]>;
  save(options: SaveDialogOptions): Promise<string | null>;
  confirmWarning(options: WarningOptions): Promise<boolean>;
  showError(title: string, message: string): Promise<void>;
}

/** Both reject when the system can't do it. */
export interface Opener {
  openUrl(url: string): Promise<void>;
  revealFile(path: string): Promise<void>;
}

export interface NotificationOptions {
  title: string;
  body: string;
  iconPath?: string;
  onClick?(): void;
}

export interface Notifications {
  isSupported(): Promise<boolean>;
  show(options: NotificationOptions): Promise<void>;
}

export type TrayMenuItem = { type: "separator" } | { label: string; click(): void };

export interface Tray {
  /** False while there is no panel. */
  isShown(): boolean;
  setMenu(items: TrayMenuItem[]): void;
  destroy(): void;
}

export interface TrayOptions {
  iconPath: string;
  tooltip: string;
  menu: TrayMenuItem[];
  onClick(): void;
  /** A panel, which shows the icon, has come or gone. */
  onPanelChange(): void;
}

export interface Trays {
  /** Rejects where no panel can ever show the icon. */
  create(options: TrayOptions): Promise<Tray>;
}

export interface GlobalShortcuts {
  /** False when another program holds the key or the system has no such keys. */
  register(accelerator: string, onPress: () => void): Promise<boolean>;
  unregister(accelerator: string): void;
  unregisterAll(): void;
}

export interface SecureStrings {
  /** The system store that holds the key; "unavailable" and "plain-text" refuse to encrypt. */
  getBackend(): Promise<"secret-service" | "keychain" | "credential-manager" | "plain-text" | "unavailable">;
  isAvailable(): Promise<boolean>;
  encrypt(text: string): Promise<Buffer>;
  decrypt(sealed: Buffer): Promise<string>;
}

export interface LoginItem {
  /** The command that starts this application, for a system's list of what runs at login. */
  readonly command: string[];
  /** macOS and Windows. */
  set(enabled: boolean): Promise<void>;
}
