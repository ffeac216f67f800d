/*
 * Plays the desktop around the application on a private D-Bus session bus, with a tray panel and a
 * notification server. startSessionBus comes first, since it puts the bus address into the
 * environment, where dbus-send finds it. Each role then takes its name on the bus, records what it
 * is sent and gives the test functions that act as the user.
 */
import { spawn } from "node:child_process";
import { setTimeout as delay } from "node:timers/promises";
import { Variant } from "@jellybrick/dbus-next";
import { BUS_DAEMON, connectSessionBus, type Service } from "@main/shell/desktop/bus/session-bus";
import { onTestFinished, vi } from "vitest";
import { startBus } from "./private-keyring.mjs";

/** A real, private session bus for this test; this process and its children use it. */
export async function startSessionBus(): Promise<string> {
  const { address, stop } = await startBus();
  vi.stubEnv("DBUS_SESSION_BUS_ADDRESS", address);
  // Needs a running test to attach to. unstubAllEnvs also restores variables that the test itself
  // has stubbed.
  onTestFinished(() => {
    stop();
    vi.unstubAllEnvs();
  });
  return address;
}

const SLOW_MS = 100;

async function play(
  service: Service,
  methods: Parameters<Awaited<ReturnType<typeof connectSessionBus>>["serve"]>[1],
) {
  const bus = await connectSessionBus();
  // Served before the name is requested, so that a caller who sees the name finds the object
  // there.
  bus.serve(service, methods);
  await bus.call(BUS_DAEMON, "RequestName", "su", [service.name, 0]);
  return bus;
}

/** A desktop's panel: it takes tray items and lets the test use them. Like some, it is slow to answer to its name. */
export async function playPanel() {
  const items: string[] = [];
  const hasHost = vi.fn(() => [new Variant("b", true)]);
  const watcher = { name: "org.kde.StatusNotifierWatcher", path: "/StatusNotifierWatcher" };
  // With no methods yet, the name is taken but nothing handles a registration for 100 ms. Then the
  // real methods follow, and the signal tells waiting applications that a host is there.
  const bus = await play(watcher, {});
  await delay(SLOW_MS);
  bus.serve(watcher, {
    RegisterStatusNotifierItem: { run: (name: string) => void items.push(name) },
    Get: { returns: "v", run: hasHost },
  });
  bus.emit(watcher, "StatusNotifierHostRegistered", "", []);
  const send = (path: string, member: string, ...args: string[]) =>
    new Promise<string>((resolve) => {
      // Goes to the item registered last, so the application must have registered one before the
      // test uses any of the functions below.
      const sender = spawn("dbus-send", [
        "--session",
        "--print-reply",
        `--dest=${items.at(-1)}`,
        path,
        member,
        ...args,
      ]);
      // Error text resolves like a reply, so the test sees a failed call in the string and not as
      // a rejection.
      Promise.all([sender.stdout.toArray(), sender.stderr.toArray()]).then((all) =>
        resolve(all.flat().join("")),
      );
    });
  return {
    items,
    /** Whether somebody has asked if icons are really drawn. */
    wasProbed: () => hasHost.mock.calls.length > 0,
    close: bus.close,
    properties: () => send("/StatusNotifierItem", "org.freedesktop.DBus.Properties.GetAll", "string:"),
    property: (name: string) =>
      send("/StatusNotifierItem", "org.freedesktop.DBus.Properties.Get", "string:", `string:${name}`),
    click: () => send("/StatusNotifierItem", "org.kde.StatusNotifierItem.Activate", "int32:0", "int32:0"),
    menu: () => send("/MenuBar", "com.canonical.dbusmenu.GetLayout", "int32:0", "int32:-1", "array:string:"),
    choose: (id: number) =>
      send(
        "/MenuBar",
        "com.canonical.dbusmenu.Event",
        `int32:${id}`,
        "string:clicked",
        "variant:int32:0",
        "uint32:0",
      ),
  };
}

export async function playNotificationServer() {
  const service = { name: "org.freedesktop.Notifications", path: "/org/freedesktop/Notifications" };
  const shown: { title: string; body: string }[] = [];
  // push answers the new length, which serves as the notification's id: the first gets 1, the
  // second 2, and click takes the same number.
  const bus = await play(service, {
    GetCapabilities: { returns: "as", run: () => [["actions", "body-markup"]] },
    Notify: { returns: "u", run: (_app, _replaces, _icon, title, body) => [shown.push({ title, body })] },
  });
  return { shown, click: (id: number) => bus.emit(service, "ActionInvoked", "us", [id, "default"]) };
}
