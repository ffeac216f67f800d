/*
 * Asks the session bus two questions through `dbus-send`, first whether the watcher name has an
 * owner, then whether that watcher knows of a host that draws icons. Each answer is true, false or
 * null for "no clear answer", and the two steps treat null differently.
 */
import { runProgram } from "@main/util/run-program";

const SNI_WATCHER_NAME = "org.kde.StatusNotifierWatcher";
const SNI_WATCHER_PATH = "/StatusNotifierWatcher";
const DBUS_PROBE_TIMEOUT_MS = 2000;

/** Whether anything on this desktop draws tray icons. */
export async function detectLinuxTrayHost(): Promise<boolean> {
  const hasWatcher = await askBus(
    "--dest=org.freedesktop.DBus",
    "/org/freedesktop/DBus",
    "org.freedesktop.DBus.NameHasOwner",
    `string:${SNI_WATCHER_NAME}`,
  );
  // Null counts as no here: without a confirmed watcher there is nobody to put the second question
  // to.
  if (hasWatcher !== true) return false;
  const hasHost = await askBus(
    `--dest=${SNI_WATCHER_NAME}`,
    SNI_WATCHER_PATH,
    "org.freedesktop.DBus.Properties.Get",
    `string:${SNI_WATCHER_NAME}`,
    "string:IsStatusNotifierHostRegistered",
  );
  // Some watchers draw icons without offering the property.
  return hasHost !== false;
}

/**
 * A failed run or a non-zero exit becomes null, so callers need no error handling.
 */
function askBus(...question: string[]): Promise<boolean | null> {
  return runProgram("dbus-send", ["--session", "--print-reply", ...question], {
    timeoutMs: DBUS_PROBE_TIMEOUT_MS,
  }).then(
    ({ exitCode, stdout }) => (exitCode === 0 ? parseDbusBoolean(stdout) : null),
    () => null,
  );
}

/**
 * Finds the value anywhere in the reply, so a boolean wrapped in a variant, as `Properties.Get`
 * returns it, is read too.
 */
function parseDbusBoolean(output: string): boolean | null {
  if (/\bboolean\s+true\b/.test(output)) return true;
  return /\bboolean\s+false\b/.test(output) ? false : null;
}
