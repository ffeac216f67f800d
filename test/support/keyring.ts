import { spawn } from "node:child_process";
import { BUS_DAEMON, connectSessionBus } from "@main/shell/desktop/bus/session-bus";
import { expect, onTestFinished } from "vitest";
import { isInstalled } from "./programs";
import { tempDir } from "./sandbox";
import { startSessionBus } from "./session-bus";

/** For `test.runIf(canHaveKeyring)`. */
export const canHaveKeyring = ["dbus-daemon", "gnome-keyring-daemon"].every(isInstalled);

/**
 * An unlocked keyring on a session bus of its own, which ends with the test. This process uses it at once, and an
 * application that is started with the environment it answers: `launchApp({ env: await startKeyring() })`.
 */
export async function startKeyring() {
  const address = await startSessionBus();
  const keyring = spawn("gnome-keyring-daemon", ["--foreground", "--unlock", "--components=secrets"], {
    env: { ...process.env, XDG_RUNTIME_DIR: tempDir() },
    stdio: ["pipe", "ignore", "ignore"],
  });
  keyring.stdin.end("password");
  onTestFinished(() => void keyring.kill());
  const bus = await connectSessionBus();
  onTestFinished(bus.close);
  await expect
    .poll(() => bus.call(BUS_DAEMON, "NameHasOwner", "s", ["org.freedesktop.secrets"]))
    .toEqual([true]);
  return { DBUS_SESSION_BUS_ADDRESS: address };
}
