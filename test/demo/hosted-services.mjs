import { spawn } from "node:child_process";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { hasProgram } from "../../scripts/system-packages.mjs";
import { KEYRING_PROGRAMS } from "../support/private-keyring.mjs";

/** What this machine lacks for a hosted workspace. Elsewhere than on Linux the only keyring is the user's own. */
export const missingPrograms = [...KEYRING_PROGRAMS, "openssl", "python3"].filter(
  (program) => process.platform !== "linux" || !hasProgram(program),
);

const modelSource = { key: "travel", version: "2.0.0", digest: "2".repeat(64) };

/** What the workspace was built from, which the stand-in service leaves open. */
const RELEASE = {
  modelSource,
  blueprintVersion: {
    state: "current",
    companyVersion: 1,
    custom: false,
    source: { id: "travel-2", label: "Travel 2.0", model: modelSource, presentation: modelSource },
    latestAvailable: null,
  },
};

/**
 * Starts a keyring and the hosted service in the home folder of `demoEnv`. An application that also has the returned
 * `env` finds them.
 */
export async function startHostedServices(demoEnv) {
  const program = join(import.meta.dirname, "services.mjs");
  const state = join(demoEnv.HOME, "hosted-service");
  // Ctrl+C must not reach them: the application still needs both while it quits.
  const services = spawn(
    process.execPath,
    [program, "--state", state, "--profile", "travel-booked", "--auto-approve"],
    {
      detached: true,
      env: { ...process.env, ...demoEnv },
      stdio: ["ignore", "pipe", "inherit", "ipc"],
    },
  );
  const found = {};
  for await (const line of createInterface({ input: services.stdout })) {
    Object.assign(found, JSON.parse(line));
    if (found.origin) break;
  }
  if (!found.origin) throw new Error("The stand-in hosted service didn't start.");
  const control = (path, body, workspace) =>
    fetch(`${found.controlUrl}/${path}?workspace=${workspace}`, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify(body),
    });
  await control("reset", { profile: "family" }, "household");
  await control("set", { model: RELEASE }, "example");
  // A sign-in to the account's own space can't be renewed.
  await control("set", { tokenSeconds: 30 * 24 * 3600 }, "personal");
  return {
    env: {
      DBUS_SESSION_BUS_ADDRESS: found.busAddress,
      NODE_EXTRA_CA_CERTS: found.caFile,
      ORU_DESKTOP_MORLEX_ORIGIN: found.origin,
      STANDIN_HOSTED_CONTROL: found.controlUrl,
    },
    stop: () => services.disconnect(),
  };
}
