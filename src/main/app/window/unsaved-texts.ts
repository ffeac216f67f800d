import { createHash } from "node:crypto";
import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import type { KeptText } from "@shared/shell/page-boot";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { z } from "zod";

/**
 * What the user has typed and nothing has saved yet, a file for each text. The page keeps the same in its local
 * storage, but the browser brings that to the disk a minute late, and loses it when it dies.
 */
const FOLDER = "unsaved-texts";

/** One without a text also stays: the browser may die before it has written down that the text is gone. */
const textSchema: z.ZodType<KeptText> = z.object({
  key: z.string(),
  text: z.string().nullable(),
  number: z.number(),
});

/** A text that has rested so long stands in the browser's storage, and is handed over a last time. */
const KEPT_MS = 30 * 24 * 60 * 60 * 1000;

const inTurn = createKeyedQueue();
const waiting = new Map<string, { kept: KeptText; written: Promise<boolean> }>();
const running = new Set<Promise<boolean>>();

async function write(kept: KeptText): Promise<boolean> {
  const name = createHash("sha256").update(kept.key).digest("hex");
  try {
    await writeJsonFile(join(getGuiDataPath(FOLDER), `${name}.json`), kept);
    return true;
  } catch (error) {
    appLog.warn("app", "Could not keep an unsaved text", error);
    return false;
  }
}

/** False when the disk refuses. Of the texts that come while one is written, only the newest follows it. */
export function keepUnsavedText(key: string, text: string | null, number: number): Promise<boolean> {
  const kept = { key, text, number };
  const next = waiting.get(key);
  if (next) {
    next.kept = kept;
    return next.written;
  }
  const written: Promise<boolean> = inTurn(key, () => {
    const newest = waiting.get(key)?.kept ?? kept;
    waiting.delete(key);
    return write(newest);
  });
  waiting.set(key, { kept, written });
  running.add(written);
  void written.then(() => running.delete(written));
  return written;
}

/** A quit waits for it, and so does the next window. */
export async function unsavedTextsWritten(): Promise<void> {
  await Promise.all(running);
}

async function readText(path: string): Promise<KeptText[]> {
  const stored = textSchema.safeParse(await readJsonFile(path));
  if (!stored.success) return [];
  if (Date.now() - (await stat(path)).mtimeMs > KEPT_MS) await rm(path);
  return [stored.data];
}

/** Never fails. */
export async function readUnsavedTexts(): Promise<KeptText[]> {
  await unsavedTextsWritten();
  const folder = getGuiDataPath(FOLDER);
  const names = await readdir(folder).catch(() => []);
  const texts = names
    .filter((name) => name.endsWith(".json"))
    .map((name) => readText(join(folder, name)).catch(() => []));
  return (await Promise.all(texts)).flat();
}
