/*
 * Keeps one bus connection for notifications and their clicks. Both signals are listened to before
 * anything can be shown, so no early click is missed. `show` stores a click handler under the id
 * that the server answers with, and the signals find it by that id.
 */
import { escapeMarkup } from "@main/util/markup";
import type { NotificationOptions } from "../../desktop-types";
import { MAX_CLICKABLE_NOTIFICATIONS } from "../limits";
import { connectSessionBus, type Service } from "./session-bus";

const SERVER: Service = { name: "org.freedesktop.Notifications", path: "/org/freedesktop/Notifications" };
const NEW_NOTIFICATION = 0;
const USUAL_DURATION = -1;

export type NotificationServer = Awaited<ReturnType<typeof connectNotificationServer>>;

/** Rejects when the desktop has no notification server. */
export async function connectNotificationServer(appName: string) {
  const bus = await connectSessionBus();
  const clicks = new Map<unknown, () => void>();
  let capabilities: unknown;
  try {
    [capabilities] = await bus.call(SERVER, "GetCapabilities");
    await bus.listen(SERVER, "ActionInvoked", ([id]) => clicks.get(id)?.());
    await bus.listen(SERVER, "NotificationClosed", ([id]) => clicks.delete(id));
  } catch (error) {
    // The caller gets no object to close after a failure, so the connection would stay open.
    bus.close();
    throw error;
  }
  const readsMarkup = Array.isArray(capabilities) && capabilities.includes("body-markup");

  return {
    close: bus.close,
    async show({ title, body, iconPath = "", onClick }: NotificationOptions): Promise<void> {
      const text = readsMarkup ? escapeMarkup(body) : body;
      const actions = onClick ? ["default", appName] : [];
      const fields = [appName, NEW_NOTIFICATION, iconPath, title, text, actions, {}, USUAL_DURATION];
      const [id] = await bus.call(SERVER, "Notify", "susssasa{sv}i", fields);
      if (onClick) clicks.set(id, onClick);
      // A map keeps insertion order, so the first key is the oldest entry; a click on that
      // notification then does nothing.
      if (clicks.size > MAX_CLICKABLE_NOTIFICATIONS) clicks.delete(clicks.keys().next().value);
    },
  };
}
