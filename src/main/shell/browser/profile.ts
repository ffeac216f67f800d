import { existsSync } from "node:fs";
import { cp, mkdir, rename, rm, symlink, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { shortDigest } from "@main/util/digest";
import { realpathDeepest } from "@main/util/realpath-deepest";
import { errorCode } from "@shared/util/errors";
import { waitForProfile } from "./profile-lock";

/** No switch turns these bubbles off. */
const QUIET_PREFERENCES = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  translate: { enabled: false },
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
};

async function writeQuietPreferences(profileDir: string): Promise<void> {
  const folder = join(profileDir, "Default");
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await writeFile(join(folder, "Preferences"), JSON.stringify(QUIET_PREFERENCES), { flag: "wx" }).catch(
    (error) => {
      if (errorCode(error) !== "EEXIST") throw error;
    },
  );
}

async function moveFolder(from: string, to: string): Promise<void> {
  await rm(to, { recursive: true, force: true });
  try {
    await rename(from, to);
  } catch (error) {
    if (errorCode(error) !== "EXDEV") throw error;
    await cp(from, to, { recursive: true, verbatimSymlinks: true });
    await rm(from, { recursive: true });
  }
}

/**
 * A snap can't write into hidden folders, so for one the profile moves to that snap's own folder. A link in its usual
 * place leads every other browser there too: the page's storage holds drafts.
 */
async function moveForSnap(snap: string, usualDir: string, currentDir: string): Promise<string> {
  const name = `morlex-oru-${shortDigest(usualDir)}`;
  const folder = await realpathDeepest(join(homedir(), "snap", snap, "common", name));
  if (currentDir === folder) return folder;
  await mkdir(dirname(folder), { recursive: true, mode: 0o700 });
  if (existsSync(currentDir)) await moveFolder(currentDir, folder);
  await rm(usualDir, { force: true });
  await symlink(folder, usualDir);
  return folder;
}

/** Makes the profile ready for a browser, and returns its folder as that browser has to be told it. */
export async function openProfile(usualDir: string, snap: string | undefined): Promise<string> {
  const currentDir = await realpathDeepest(usualDir);
  await waitForProfile(currentDir);
  const profileDir = snap ? await moveForSnap(snap, usualDir, currentDir) : currentDir;
  await writeQuietPreferences(profileDir);
  return profileDir;
}
