import { dirname } from "node:path";
import { Variant } from "@jellybrick/dbus-next";
import { createSerialQueue } from "@shared/util/serial-queue";
import type { Tray, TrayOptions } from "../../desktop-types";
import { propertyMethods } from "./properties";
import { BUS_DAEMON, connectSessionBus, type Service, type SessionBus } from "./session-bus";
import { serveTrayMenu, TRAY_MENU } from "./tray-menu";

const WATCHER: Service = { name: "org.kde.StatusNotifierWatcher", path: "/StatusNotifierWatcher" };
const ITEM: Service = { name: "org.kde.StatusNotifierItem", path: "/StatusNotifierItem" };

function serveItem(bus: SessionBus, { iconPath, tooltip, onClick }: TrayOptions): void {
  const activate = { run: () => void onClick() };
  const ignore = { run: () => undefined };
  bus.serve(ITEM, {
    ...propertyMethods({
      Category: new Variant("s", "ApplicationStatus"),
      Id: new Variant("s", "morlex-oru"),
      Title: new Variant("s", tooltip),
      Status: new Variant("s", "Active"),
      IconName: new Variant("s", iconPath),
      IconThemePath: new Variant("s", dirname(iconPath)),
      ToolTip: new Variant("(sa(iiay)ss)", ["", [], tooltip, ""]),
      ItemIsMenu: new Variant("b", false),
      Menu: new Variant("o", TRAY_MENU.path),
    }),
    Activate: activate,
    SecondaryActivate: activate,
    ContextMenu: ignore,
    Scroll: ignore,
  });
}

/**
 * The Linux tray: an object on the session bus that the desktop's panel shows for as long as we stay connected. At login
 * the panel may come up after us, and a restarted one knows none of the old items.
 */
export async function createStatusNotifier(options: TrayOptions): Promise<Tray> {
  const bus = await connectSessionBus();
  serveItem(bus, options);
  const setMenu = serveTrayMenu(bus, options.menu);
  const inTurn = createSerialQueue();
  let isShown = false;

  async function register() {
    if (isShown) return;
    await bus.call(WATCHER, "RegisterStatusNotifierItem", "s", [bus.name]);
    isShown = true;
  }

  /** Some panels take their name before they answer to it, and say later that they are there. */
  async function followPanel() {
    await inTurn(register).catch(() => {});
    options.onPanelChange();
  }

  try {
    await bus.listen(BUS_DAEMON, "NameOwnerChanged", ([name, , owner]) => {
      if (name !== WATCHER.name) return;
      isShown = false;
      if (owner) void followPanel();
      else options.onPanelChange();
    });
    await bus.listen(WATCHER, "StatusNotifierHostRegistered", followPanel);
    await bus.listen(WATCHER, "StatusNotifierHostUnregistered", options.onPanelChange);
  } catch (error) {
    bus.close();
    throw error;
  }
  await inTurn(register).catch(() => {});
  return { isShown: () => isShown, setMenu, destroy: bus.close };
}
