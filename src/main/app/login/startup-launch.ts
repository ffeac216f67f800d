import { readFile, rm } from "node:fs/promises";
import type { Shell } from "@main/shell/shell";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { DEV_SERVER_URL } from "@main/util/installation";
import { getAppIconPath } from "../app-icon";
import { buildLinuxDesktopEntry, linuxAutostartPath, linuxLaunchExec } from "./autostart-linux";

/** Makes the system match the setting. Run at every start, it also repairs the entry of a moved application. */
export async function applyRunOnStartup({ app, loginItem }: Shell, enabled: boolean): Promise<void> {
  if (DEV_SERVER_URL) return;
  if (process.platform !== "linux") return loginItem.set(enabled);

  const path = linuxAutostartPath(process.env, app.getPath("home"));
  const exec = linuxLaunchExec(process.env, loginItem.command);
  const entry = buildLinuxDesktopEntry({ exec, icon: getAppIconPath() });
  if (enabled) return writeFileAtomic(path, entry, { mode: 0o644 });
  // A checkout that is tried out beside an installed copy leaves the entry of that one.
  const isOurs = app.isPackaged || (await readFile(path, "utf8").catch(() => "")) === entry;
  if (isOurs) await rm(path, { force: true });
}
