import { onTestFinished } from "vitest";
import * as privateKeyring from "./private-keyring.mjs";
import { isInstalled } from "./programs";
import { tempDir } from "./sandbox";
import { startSessionBus } from "./session-bus";

/** For `test.runIf(canHaveKeyring)`. */
export const canHaveKeyring = privateKeyring.KEYRING_PROGRAMS.every(isInstalled);

/**
 * An unlocked keyring on a session bus of its own, which ends with the test. This process uses it at once, and an
 * application that is started with the environment it answers: `launchApp({ env: await startKeyring() })`.
 */
export async function startKeyring() {
  const address = await startSessionBus();
  const keyring = await privateKeyring.startKeyring(address, tempDir());
  onTestFinished(keyring.stop);
  return { DBUS_SESSION_BUS_ADDRESS: address };
}
