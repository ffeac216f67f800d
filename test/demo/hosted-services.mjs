import { spawn } from "node:child_process";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { hasProgram } from "../../scripts/system-packages.mjs";
import { KEYRING_PROGRAMS } from "../support/private-keyring.mjs";

/** What this machine lacks for a hosted workspace. Elsewhere than on Linux the only keyring is the user's own. */
export const missingPrograms = [...KEYRING_PROGRAMS, "openssl"].filter(
  (program) => process.platform !== "linux" || !hasProgram(program),
);

/** Starts a keyring and the hosted service in the demo's home, and answers what leads the application to them. */
export async function startHostedServices() {
  const program = join(import.meta.dirname, "services.mjs");
  const state = join(process.env.HOME, "hosted-service");
  // Ctrl+C must not reach them: the application still needs both while it quits.
  const services = spawn(process.execPath, [program, "--state", state, "--auto-approve"], {
    detached: true,
    stdio: ["ignore", "pipe", "inherit", "ipc"],
  });
  const found = {};
  for await (const line of createInterface({ input: services.stdout })) {
    Object.assign(found, JSON.parse(line));
    if (found.origin) break;
  }
  if (!found.origin) throw new Error("The stand-in hosted service didn't start.");
  return {
    DBUS_SESSION_BUS_ADDRESS: found.busAddress,
    NODE_EXTRA_CA_CERTS: found.caFile,
    ORU_DESKTOP_MORLEX_ORIGIN: found.origin,
  };
}
