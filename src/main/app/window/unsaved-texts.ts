import { createHash } from "node:crypto";
import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { z } from "zod";

/**
 * What the user has typed and nothing has saved yet, a file for each text. The page keeps the same in its local
 * storage, but the browser brings that to the disk a minute late, and loses it when it dies.
 */
const FOLDER = "unsaved-texts";

/** No text: it was saved or given up, and the browser may not have heard of that before it died. */
const textSchema = z.object({ key: z.string(), text: z.string().nullable() });

/** A text that has rested so long stands in the browser's storage, and is handed over a last time. */
const KEPT_MS = 30 * 24 * 60 * 60 * 1000;

const inTurn = createKeyedQueue();
const waiting = new Map<string, { text: string | null; written: Promise<boolean> }>();
const running = new Set<Promise<boolean>>();

async function write(key: string, text: string | null): Promise<boolean> {
  const name = createHash("sha256").update(key).digest("hex");
  try {
    await writeJsonFile(join(getGuiDataPath(FOLDER), `${name}.json`), { key, text });
    return true;
  } catch (error) {
    appLog.warn("app", "Could not keep an unsaved text", error);
    return false;
  }
}

/** False when the disk refuses. Of the texts that come while one is written, only the newest follows it. */
export function keepUnsavedText(key: string, text: string | null): Promise<boolean> {
  const next = waiting.get(key);
  if (next) {
    next.text = text;
    return next.written;
  }
  const written: Promise<boolean> = inTurn(key, () => {
    const newest = waiting.get(key)?.text ?? null;
    waiting.delete(key);
    return write(key, newest);
  });
  waiting.set(key, { text, written });
  running.add(written);
  void written.then(() => running.delete(written));
  return written;
}

/** A quit waits for it: an older text in the file would replace a newer one in the browser's storage. */
export async function unsavedTextsWritten(): Promise<void> {
  await Promise.all(running);
}

async function readText(path: string): Promise<[key: string, text: string | null][]> {
  const stored = textSchema.safeParse(await readJsonFile(path));
  if (!stored.success) return [];
  if (Date.now() - (await stat(path)).mtimeMs > KEPT_MS) await rm(path);
  return [[stored.data.key, stored.data.text]];
}

/** The texts by their key in the page's local storage; null for one that is gone. Never fails. */
export async function readUnsavedTexts(): Promise<Record<string, string | null>> {
  await unsavedTextsWritten();
  const folder = getGuiDataPath(FOLDER);
  const names = await readdir(folder).catch(() => []);
  const texts = names
    .filter((name) => name.endsWith(".json"))
    .map((name) => readText(join(folder, name)).catch(() => []));
  return Object.fromEntries((await Promise.all(texts)).flat());
}
