import { existsSync } from "node:fs";
import { mkdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { type GuiDataOptions, getGuiDataDir, getLegacyGuiDataDirs } from "./app-data-paths";
import { writeFileAtomic } from "./atomic-write";

const GUI_DATA_FILES = [
  "archived-sessions.json",
  "notes.json",
  "session-auto-tags.json",
  "session-tags.json",
  "settings.json",
  "workspaces.json",
];

/** Copies what older layouts left behind. Nothing is moved or overwritten, so it is harmless to repeat. */
export async function migrateLegacyGuiData(options: GuiDataOptions = {}): Promise<void> {
  const dataDir = getGuiDataDir(options);
  const legacyDirs = getLegacyGuiDataDirs(options);
  await mkdir(dataDir, { recursive: true });
  for (const name of GUI_DATA_FILES) {
    const target = join(dataDir, name);
    if (existsSync(target)) continue;
    const source = legacyDirs.map((dir) => join(dir, name)).find((path) => existsSync(path));
    // In one step: half a copy would count as migrated for ever.
    if (source) await writeFileAtomic(target, await readFile(source));
  }
}
