/*
 * Finds the current user's well-known folders on each platform. Home and temp come straight from
 * Node, application data from an environment variable or its usual place, and the rest from
 * Linux's user-dirs.dirs file or a usual name under home. Nothing is cached, and no folder is
 * checked to exist.
 */
import { readFileSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join } from "node:path";
import type { WellKnownFolder } from "../app-types";

const USER_FOLDERS = {
  desktop: { variable: "XDG_DESKTOP_DIR", usualName: "Desktop" },
  documents: { variable: "XDG_DOCUMENTS_DIR", usualName: "Documents" },
  downloads: { variable: "XDG_DOWNLOAD_DIR", usualName: "Downloads" },
};

function applicationData(): string {
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  if (process.platform === "win32") return process.env.APPDATA || join(homedir(), "AppData", "Roaming");
  return process.env.XDG_CONFIG_HOME || join(homedir(), ".config");
}

/** Linux desktops name these folders in the user's language and note where they are. */
function notedUserFolder(variable: string): string | undefined {
  try {
    const notes = readFileSync(join(applicationData(), "user-dirs.dirs"), "utf8");
    const value = notes.match(new RegExp(`^${variable}="(.+)"`, "m"))?.[1];
    // Escapes go first, then a leading $HOME, so $HOME/Bilder becomes /home/me/Bilder. As homedir
    // is passed as a function, a $ in its result is not read as a replacement pattern.
    return value?.replace(/\\(.)/g, "$1").replace(/^\$HOME/, homedir);
  } catch {
    // A missing file is no error: the caller falls back to the usual name.
    return undefined;
  }
}

export function systemFolder(name: Exclude<WellKnownFolder, "userData">): string {
  if (name === "home") return homedir();
  if (name === "temp") return tmpdir();
  if (name === "appData") return applicationData();
  const { variable, usualName } = USER_FOLDERS[name];
  return (process.platform === "linux" && notedUserFolder(variable)) || join(homedir(), usualName);
}
