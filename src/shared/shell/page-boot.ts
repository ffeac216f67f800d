/** What the host and its injected script say to each other beside the application's own channels. */
import type { BridgeLayout } from "@shared/ipc/layout";
import type { LinePosition } from "./line-memory";

export const SOCKET_PATH = "/.socket";
export const SCHEME_ORIGIN = "http://scheme.oru.localhost";
/** The function, seen only by the injected script, through which a preview reports keys. */
export const PREVIEW_KEY_BINDING = "oruPreviewKey";
/** An event on the window by which the page chooses the menu item whose id is its `detail`. */
export const MENU_CHOICE_EVENT = "oru-menu-choice";

export const SHELL_CHANNELS = {
  // page to host
  key: "shell:key",
  focus: "shell:focus",
  resized: "shell:resized",
  changed: "shell:changed",
  openWindow: "shell:open-window",
  filePaths: "shell:file-paths",
  attachPreview: "shell:attach-preview",
  detachPreview: "shell:detach-preview",
  notificationEnded: "shell:notification-ended",
  // host to page
  notify: "shell:notify",
} as const;

export interface SchemeRoute {
  schemes: string[];
  /** The address that answers for them; the whole URL is appended, percent-encoded. */
  prefix: string;
}

/** Stands behind the socket's path, as the JSON of its query. */
export interface SocketStart {
  documentId: string;
  position: LinePosition;
}

export interface PageBoot {
  role: "page";
  origin: string;
  /** Admits the socket. It never leaves the injected script's closure. */
  secret: string;
  title: string;
  platform: string;
  layout: BridgeLayout;
  schemeRoute: SchemeRoute;
  /** What local storage must hold, by key, before the page's own code reads it; null where it may hold nothing. */
  localStorage: Record<string, string | null>;
  /** Without a display the host keeps a picture of the page, and wants to hear when it is out of date. */
  reportChanges: boolean;
}

/** The one script runs in three kinds of places; this is its argument. */
export type Boot =
  PageBoot | { role: "preview"; platform: string } | { role: "worker"; schemeRoute: SchemeRoute };

export interface PageNotification {
  id: number;
  title: string;
  body: string;
  icon: string | undefined;
}
