/*
 * Has the page show notifications and reacts when they end. `show` numbers each one, keeps its
 * click handler under that number and sends it to the page. The page's closing message brings the
 * number back, which runs the handler after a click and drops the entry either way.
 */
import { readFile } from "node:fs/promises";
import { type PageNotification, SHELL_CHANNELS } from "@shared/shell/page-boot";
import type { Notifications } from "../desktop-types";
import { hasDisplay } from "../display";
import type { Router } from "../transport/router";
import type { AppWindow } from "./app-window";

async function iconUrl(path: string | undefined): Promise<string | undefined> {
  // No path, an unreadable file and an empty one all end as undefined, so the notification goes
  // out without an icon.
  const data = path && (await readFile(path, "base64").catch(() => ""));
  return data ? `data:image/png;base64,${data}` : undefined;
}

/** Notifications that the browser shows on the page's behalf. */
export function createPageNotifications(
  router: Router,
  getWindow: () => AppWindow | undefined,
): Notifications {
  const clickListeners = new Map<unknown, (() => void) | undefined>();
  let lastId = 0;

  router.on(SHELL_CHANNELS.notificationEnded, (_, [id, wasClicked]) => {
    if (wasClicked) clickListeners.get(id)?.();
    clickListeners.delete(id);
  });

  return {
    isSupported: async () => hasDisplay() && getWindow()?.hasPage === true,
    async show({ title, body, iconPath, onClick }) {
      const notification: PageNotification = { id: ++lastId, title, body, icon: await iconUrl(iconPath) };
      // Looked up only after the icon was read, since the window may have closed meanwhile.
      const window = getWindow();
      if (!window?.hasPage) throw new Error("There is no page to show the notification");
      clickListeners.set(notification.id, onClick);
      window.send(SHELL_CHANNELS.notify, notification);
    },
  };
}
