import type { MenuRole } from "@shared/shell/menu-roles";
import type { KeptText } from "@shared/shell/page-boot";
import type { Subscribe } from "@shared/util/emitter";
import type { Vetoable } from "./app-types";

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface WindowPlacement {
  bounds: Rectangle;
  minWidth: number;
  minHeight: number;
}

export type PagePermission =
  "microphone" | "clipboard-read" | "clipboard-sanitized-write" | "notifications" | "fullscreen";

export interface WindowOptions {
  title: string;
  iconPath: string;
  backgroundColor: string;
  /** Given the work area of the display nearest the pointer, once the shell knows it. */
  place(workArea: Rectangle): WindowPlacement;
  /** Granted to the top page only; everything else is refused without a prompt. */
  permissions: PagePermission[];
  /** Asked at every decision about an embedded preview. */
  isPreviewTrusted(): boolean;
  /** The folder from which a preview attached now may load files. */
  previewRoot(): string | null;
  /** Put into the page's local storage before its own code runs, unless newer ones stand there. */
  readKeptTexts?(): Promise<KeptText[]>;
}

export interface ShellWindow {
  /** Restores, shows, raises and focuses. */
  show(): void;
  /** Takes the window off the screen; its page lives on. */
  hide(): void;
  /** Asks to close, as the title bar's button does. */
  close(): void;
  reload(options?: { ignoreCache?: boolean }): void;
  openDevTools(): void;
  setBackgroundColor(color: string): void;
  send(channel: string, payload?: unknown): void;
  isFocused(): boolean;
  isVisible(): boolean;
  /** By `hide`; a minimised window isn't. */
  isHidden(): boolean;
  isDestroyed(): boolean;

  onCloseRequested: Subscribe<[Vetoable]>;
  onClosed: Subscribe;
  onFocus: Subscribe;
  /** The document is being replaced, or its process is gone. */
  onPageReset: Subscribe;
  /** The page asked for another window on this address. None ever opens. */
  onOpenRequested: Subscribe<[url: string]>;
}

/**
 * An item with a role has the platform's behaviour and, unless it names another, its accelerator.
 * The roles of editing and page zoom always keep their standard keys.
 */
export type MenuItem =
  | { type: "separator" }
  | { id?: string; label: string; accelerator?: string; role: MenuRole }
  | { id?: string; label: string; accelerator?: string; click(): void };

export interface Menu {
  label: string;
  items: MenuItem[];
}

export interface ShellWindows {
  /** One at a time. Returns at once; what is asked of the window before it stands is done when it does. */
  create(options: WindowOptions): ShellWindow;
  getFocused(): ShellWindow | null;
  /** The menu has no bar: an item is reached by its accelerator, or by the page naming its id. */
  setMenu(menus: Menu[]): void;
  /** Answers the page's and its workers' `fetch` of a custom scheme; only before the window is created. */
  serveScheme(scheme: string, answer: (url: string) => Promise<Response>): void;
  /** A window could not be opened; the error tells the user why. */
  onFailure: Subscribe<[Error]>;
}
