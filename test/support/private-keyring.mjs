// A keyring and the session bus it is reached on, which nobody else uses.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

export const KEYRING_PROGRAMS = ["dbus-daemon", "gnome-keyring-daemon"];

const BUS = "org.freedesktop.DBus";
const BUS_CONFIG = join(import.meta.dirname, "private-bus.conf");

/** @returns {Promise<{ address: string, stop: () => void }>} */
export async function startBus() {
  const daemon = spawn("dbus-daemon", [`--config-file=${BUS_CONFIG}`, "--nofork", "--print-address"], {
    stdio: ["ignore", "pipe", "ignore"],
  });
  const [line] = await once(daemon.stdout, "data");
  return { address: String(line).trim(), stop: () => void daemon.kill() };
}

/**
 * Unlocked, and in the home folder that this process has.
 * @param {string} address of the bus
 * @param {string} runtimeDir an empty folder
 * @returns {Promise<{ stop: () => void }>} as soon as it answers
 */
export async function startKeyring(address, runtimeDir) {
  const keyring = spawn("gnome-keyring-daemon", ["--foreground", "--unlock", "--components=secrets"], {
    env: { ...process.env, DBUS_SESSION_BUS_ADDRESS: address, XDG_RUNTIME_DIR: runtimeDir },
    stdio: ["pipe", "ignore", "ignore"],
  });
  keyring.stdin.end("password");
  // Loaded here, so that the list above can be read before any package is installed.
  const { sessionBus } = await import("@jellybrick/dbus-next");
  const bus = sessionBus({ busAddress: address });
  const names = (await bus.getProxyObject(BUS, "/org/freedesktop/DBus")).getInterface(BUS);
  while (!(await names.NameHasOwner("org.freedesktop.secrets"))) await wait(20);
  bus.disconnect();
  return { stop: () => void keyring.kill() };
}
