/*
 * Keeps each user theme as a JSON file in one folder, where the file name without its ending is
 * the theme's id. Saving validates the data, waits for its turn, lists what is stored and then
 * writes under the first id that is free. Listing reads the files one after the other and collects
 * failures beside the themes, so one broken file doesn't hide the rest. Ids that come from a
 * caller are checked before they are used.
 */
import { mkdir, readdir, readFile, unlink } from "node:fs/promises";
import { join } from "node:path";
import { writeJsonFile } from "@main/storage/json-file";
import { tEnglish } from "@shared/i18n/translate";
import { isBuiltinThemeId, SYSTEM_THEME_ID } from "@shared/themes/builtin-ids";
import type { UserThemeListing } from "@shared/themes/channels";
import {
  type ThemeEntry,
  type ThemeFile,
  themeIdFromName,
  validateThemeFile,
} from "@shared/themes/theme-file";
import { errorMessage } from "@shared/util/errors";
import { createKeyedQueue } from "@shared/util/serial-queue";

const THEME_FILE_EXT = ".json";
/**
 * Neither dots nor separators are allowed, so an id can't lead out of the themes folder.
 */
const VALID_THEME_ID = /^[a-z0-9-]+$/;
/**
 * Windows keeps these names for devices even when an ending follows, so `con.json` is no usable
 * file there. Such an id gets a suffix on every platform: `con` becomes `con-2`.
 */
const WINDOWS_RESERVED_ID = /^(?:con|prn|aux|nul|(?:com|lpt)[1-9])$/i;
const SUFFIX_START = 2;

const themePath = (dir: string, id: string) => join(dir, id + THEME_FILE_EXT);

/** A dark and a light theme of one name are two themes. */
const themeIdentity = ({ name, kind }: ThemeFile) => `${name} ${kind}`;

/** A theme with the id "system" could never be chosen. */
const isReservedId = (id: string) => isBuiltinThemeId(id) || id === SYSTEM_THEME_ID;

/**
 * A name that yields no id at all falls back to "theme".
 */
export const baseThemeId = ({ name }: ThemeFile) => themeIdFromName(name) || "theme";

/** Two saves at once would both find the same id free. */
const inTurn = createKeyedQueue();

/** Never fails: what can't be used becomes a warning. */
export async function listUserThemes(dir: string): Promise<UserThemeListing> {
  const { entries, warning } = await readThemeEntries(dir);
  const listing: UserThemeListing = { themes: [], warnings: warning ? [warning] : [] };
  for (const name of entries) {
    try {
      listing.themes.push(await readUserTheme(dir, name.slice(0, -THEME_FILE_EXT.length)));
    } catch (error) {
      listing.warnings.push(`${name}: ${errorMessage(error)}`);
    }
  }
  return listing;
}

/** An edited theme may keep its own id; a new one replaces a stored theme of the same name and kind. */
export async function saveUserTheme(
  dir: string,
  data: unknown,
  existingId?: string,
): Promise<{ id: string }> {
  const file = validateThemeFile(data);
  if (existingId !== undefined) {
    assertValidId(existingId);
    if (isBuiltinThemeId(existingId)) throw new Error(`cannot overwrite built-in theme id: ${existingId}`);
  }
  // The folder is the key of the queue, so saves to the same folder wait for each other. The
  // checks above come first, so bad input fails without waiting.
  return inTurn(dir, () => writeUnderFreeId(dir, file, existingId));
}

async function writeUnderFreeId(dir: string, file: ThemeFile, existingId?: string): Promise<{ id: string }> {
  // Listed within the turn, so that the file of the save before is already counted.
  const { themes } = await listUserThemes(dir);
  const mayReplace = (stored: ThemeEntry) =>
    existingId === undefined ? themeIdentity(stored.file) === themeIdentity(file) : stored.id === existingId;
  // Ids of themes that this save may not replace. With a dark theme stored as `ocean`, a new light
  // one with the same base id finds it taken and becomes `ocean-2`; a new dark one of the same
  // name is written over it.
  const taken = new Set(themes.filter((stored) => !mayReplace(stored)).map((stored) => stored.id));

  // The id comes from the name in the file. `existingId` only keeps the theme's own id from
  // counting as taken.
  const id = nextAvailableId(
    baseThemeId(file),
    (candidate) => isReservedId(candidate) || taken.has(candidate),
  );
  await writeJsonFile(themePath(dir, id), file);
  return { id };
}

export async function deleteUserTheme(dir: string, id: string): Promise<void> {
  // Must come before the path is built, as the id becomes part of it.
  assertValidId(id);
  await unlink(themePath(dir, id));
}

async function readThemeEntries(dir: string): Promise<{ entries: string[]; warning?: string }> {
  try {
    // Creates the folder on first use, so that a missing one gives an empty list and no warning.
    // An existing folder is left as it is.
    await mkdir(dir, { recursive: true });
    // Sorted, as the order of `readdir` depends on the file system.
    return { entries: (await readdir(dir)).filter((name) => name.endsWith(THEME_FILE_EXT)).sort() };
  } catch (error) {
    return { entries: [], warning: `${dir}: ${errorMessage(error)}` };
  }
}

async function readUserTheme(dir: string, id: string): Promise<ThemeEntry> {
  const file = validateThemeFile(JSON.parse(await readFile(themePath(dir, id), "utf8")), tEnglish);
  // Ends as a warning in `listUserThemes`, which catches it for each file.
  if (isReservedId(id)) throw new Error(`id '${id}' collides with a built-in theme and was ignored`);
  return { id, file };
}

function nextAvailableId(base: string, isBlocked: (id: string) => boolean): string {
  let id = base;
  // Tries `base`, `base-2`, `base-3` and so on until neither Windows nor the caller's check
  // objects.
  for (let suffix = SUFFIX_START; WINDOWS_RESERVED_ID.test(id) || isBlocked(id); suffix++)
    id = `${base}-${suffix}`;
  return id;
}

function assertValidId(id: string): void {
  if (!VALID_THEME_ID.test(id)) throw new Error(`invalid theme id: ${id}`);
}
