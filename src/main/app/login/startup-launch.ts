import { rm } from "node:fs/promises";
import type { Shell } from "@main/shell/shell";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { getAppIconPath } from "../app-icon";
import { buildLinuxDesktopEntry, linuxAutostartPath, linuxLaunchExec } from "./autostart-linux";

/** Makes the system match the setting. Run at every start, it also repairs the entry of a moved application. */
export async function applyRunOnStartup({ app, loginItem }: Shell, enabled: boolean): Promise<void> {
  if (!app.isPackaged) return;
  if (process.platform !== "linux") return loginItem.set(enabled);

  const path = linuxAutostartPath(process.env, app.getPath("home"));
  if (!enabled) return rm(path, { force: true });
  const exec = linuxLaunchExec(process.env, loginItem.command);
  await writeFileAtomic(path, buildLinuxDesktopEntry({ exec, icon: getAppIconPath() }), { mode: 0o644 });
}
