// The TypeSafe skill in the folder that both engines read. A copy that someone else put there is never touched.

import { lstat, mkdir, rename, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { readJsonFile } from "@main/storage/json-file";
import { t } from "@shared/i18n/translate";
import type { TypeSafeSkillStatus } from "@shared/packages/typesafe";
import { z } from "zod";
import { agentsSkillsDir } from "./skills-discovery";
import { downloadTypeSafeRelease, TYPESAFE_SKILL_NAME, TYPESAFE_SKILL_VERSION } from "./typesafe-release";

const INSTALL_MARKER_FILE = ".oru-desktop-install.json";
const INSTALLED_BY = "oru-desktop";

/**
 * The marker is what proves ownership. A file with another installedBy value, or without a
 * version, fails to parse and counts as no marker.
 */
const installMarker = z.object({ installedBy: z.literal(INSTALLED_BY), version: z.string() });
type SkillInstallMarker = z.infer<typeof installMarker>;

const typeSafeSkillDir = (home: string) => join(agentsSkillsDir(home), TYPESAFE_SKILL_NAME);
/** Beside the skills folder, where no engine sees a half-written skill. */
const stagingDir = (home: string) => join(home, ".agents", `.oru-desktop-staging-${TYPESAFE_SKILL_NAME}`);
/**
 * With force, a folder that doesn't exist is no error.
 */
const removeFolder = (folder: string) => rm(folder, { recursive: true, force: true });

async function readInstallMarker(folder: string): Promise<SkillInstallMarker | null> {
  return installMarker.safeParse(await readJsonFile(join(folder, INSTALL_MARKER_FILE))).data ?? null;
}

export async function getTypeSafeSkillStatus(home: string): Promise<TypeSafeSkillStatus> {
  const directory = typeSafeSkillDir(home);
  // A link that leads nowhere is somebody's too.
  const [entry, marker] = await Promise.all([
    lstat(directory).catch(() => null),
    readInstallMarker(directory),
  ]);
  // The marker decides first. Anything else at that path, be it a folder, a file or a link,
  // belongs to somebody else.
  const state = marker ? "installed" : entry ? "installed-elsewhere" : "not-installed";
  return {
    pinnedVersion: TYPESAFE_SKILL_VERSION,
    directory,
    state,
    installedVersion: marker?.version ?? null,
  };
}

/**
 * Hands back the status it has read, so that removal can act on it without a second look.
 */
async function refuseForeignCopy(home: string): Promise<TypeSafeSkillStatus> {
  const status = await getTypeSafeSkillStatus(home);
  if (status.state !== "installed-elsewhere") return status;
  throw new Error(t("errors.typesafe.skillInstalledElsewhere", { directory: status.directory }));
}

export async function installTypeSafeSkill(home: string): Promise<void> {
  // Looked at before the download too, so a foreign copy is reported without fetching anything.
  await refuseForeignCopy(home);
  const files = await downloadTypeSafeRelease();
  const marker: SkillInstallMarker = { installedBy: INSTALLED_BY, version: TYPESAFE_SKILL_VERSION };
  const staging = stagingDir(home);
  const directory = typeSafeSkillDir(home);
  try {
    // An install that was cut short may have left files here, and they would otherwise move into
    // place with the new ones.
    await removeFolder(staging);
    await mkdir(staging, { recursive: true });
    // With flush, the data is forced to disk before the write resolves, so the later rename
    // doesn't expose files whose content is still pending.
    const save = (name: string, content: string | Uint8Array) =>
      writeFile(join(staging, name), content, { flush: true });
    for (const { name, bytes } of files) await save(name, bytes);
    // Written while still in staging, so the skill appears together with its marker. Without one,
    // the next look would take our own copy for a foreign one and refuse to update or remove it.
    await save(INSTALL_MARKER_FILE, `${JSON.stringify(marker, null, 2)}\n`);
    // A rename doesn't create missing parents, and the skills folder may not exist yet.
    await mkdir(dirname(directory), { recursive: true });
    // This looks again: another tool may have taken the place during the download.
    await removeTypeSafeSkill(home);
    await rename(staging, directory);
  } catch (error) {
    // A failed cleanup is swallowed so that the caller gets the error that caused it.
    await removeFolder(staging).catch(() => {});
    throw error;
  }
}

export async function removeTypeSafeSkill(home: string): Promise<void> {
  const { state, directory } = await refuseForeignCopy(home);
  // Nothing installed means nothing to do, which is what lets a first install call this as well.
  if (state === "installed") await removeFolder(directory);
}
