import { type PageNotification, SHELL_CHANNELS } from "@shared/shell/page-boot";
import type { HostLink } from "./bridge";

/** Shows the host's notifications on systems where it has no way of its own. */
export function showNotifications(link: HostLink): void {
  link.subscribe(SHELL_CHANNELS.notify, (payload) => {
    const { id, title, body, icon } = payload as PageNotification;
    const notification = new Notification(title, { body, icon });
    notification.onclose = () => link.send(SHELL_CHANNELS.notificationEnded, [id, false]);
    notification.onclick = () => {
      link.send(SHELL_CHANNELS.notificationEnded, [id, true]);
      notification.close();
    };
  });
}
