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

/** The entry of local storage with the number of the newest text that stands there. */
export const KEPT_NUMBER_KEY = "oru-desktop.kept-text-number";

/** What the user has typed and nothing has saved yet, as the page's local storage holds it under the same key. */
export interface KeptText {
  key: string;
  /** Null once it was saved or given up. */
  text: string | null;
  /** Rises with every text that the page keeps, so that an older one never replaces a newer one. */
  number: number;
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
  /** Those that the browser may not have written down before it died. */
  keptTexts: KeptText[];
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
