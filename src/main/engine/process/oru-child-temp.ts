import { mkdirSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { getGuiDataPath, getHomeDir } from "@main/storage/app-data-paths";

// On Windows the system's temporary tree may be locked, so engines get a folder of ours. Elsewhere they don't need one.
const TEMP_FOLDER = "tmp";

function succeeds(step: () => void): boolean {
  try {
    step();
    return true;
  } catch {
    return false;
  }
}

function resolveOruChildTempDir(): string {
  const create = (folder: string) => succeeds(() => mkdirSync(folder, { recursive: true }));
  const preferred = getGuiDataPath(TEMP_FOLDER);
  if (create(preferred)) return preferred;
  const fallback = join(getHomeDir() || process.cwd(), ".oru", TEMP_FOLDER);
  create(fallback);
  return fallback;
}

export function buildOruChildEnv(): Record<string, string> {
  if (process.platform !== "win32") return {};
  const folder = resolveOruChildTempDir();
  return { TEMP: folder, TMP: folder, TMPDIR: folder };
}

/** At quit. What is still in use stays until the next one. */
export function cleanupOruChildTempDir(): void {
  if (process.platform !== "win32") return;
  const folder = getGuiDataPath(TEMP_FOLDER);
  succeeds(() => {
    for (const name of readdirSync(folder))
      succeeds(() => rmSync(join(folder, name), { recursive: true, force: true }));
  });
}
