/*
 * Registers or removes the application as a program that starts when the user logs in. macOS gets
 * a launch agent file and Windows a value under the user's Run key; both are built from the same
 * `command`. Other systems are refused with an error.
 */
import { rm } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { APP_ROOT } from "@main/util/installation";
import { escapeMarkup } from "@main/util/markup";
import { runProgram } from "@main/util/run-program";
import type { LoginItem } from "../desktop-types";
import { LOGIN_ITEM_TIMEOUT_MS } from "./limits";

/**
 * Names the agent file, its label and the registry value. With another name, entries made earlier
 * would no longer be found or removed.
 */
const ITEM_NAME = "morlex-oru";
const RUN_KEY = "HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run";

// The running executable alone is Node, which would start an empty prompt.
const command = [process.execPath, join(APP_ROOT, "bin", "oru-desktop.js")];

/**
 * Only the file changes, so nothing is started or stopped now. `force` makes removing an absent
 * file succeed.
 */
async function setLaunchAgent(enabled: boolean): Promise<void> {
  const path = join(homedir(), "Library", "LaunchAgents", `${ITEM_NAME}.plist`);
  if (!enabled) return rm(path, { force: true });
  // Each word is its own element, so spaces need no quoting, but a "&" in a path would break the
  // XML unescaped.
  const words = command.map((word) => `<string>${escapeMarkup(word)}</string>`).join("");
  await writeFileAtomic(
    path,
    `<?xml version="1.0" encoding="UTF-8"?>
<plist version="1.0"><dict>
<key>Label</key><string>${ITEM_NAME}</string>
<key>ProgramArguments</key><array>${words}</array>
<key>RunAtLoad</key><true/>
</dict></plist>
`,
  );
}

async function setRunKey(enabled: boolean): Promise<void> {
  const reg = (verb: string, ...more: string[]) =>
    runProgram("reg", [verb, RUN_KEY, "/v", ITEM_NAME, ...more], { timeoutMs: LOGIN_ITEM_TIMEOUT_MS });
  // `reg delete` fails for a value that doesn't exist, so switching off twice ends here without an
  // error.
  if (!enabled && (await reg("query")).exitCode !== 0) return;
  // The value is one command line, so each path is quoted; otherwise "C:\Program Files" would
  // break at its space.
  const line = command.map((word) => `"${word}"`).join(" ");
  // `/f` overwrites or deletes without asking; a prompt would have nobody to answer it.
  const { exitCode, stderr } = await (enabled ? reg("add", "/d", line, "/f") : reg("delete", "/f"));
  if (exitCode !== 0) throw new Error(`Could not change the login item: ${stderr.trim()}`);
}

export const loginItem: LoginItem = {
  command,
  async set(enabled) {
    if (process.platform === "darwin") return setLaunchAgent(enabled);
    if (process.platform === "win32") return setRunKey(enabled);
    throw new Error("This system has no login items");
  },
};
