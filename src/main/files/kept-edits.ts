// The unsaved edits of the user's files, each in a file of its own, so that they outlive the window.
import { createHash } from "node:crypto";
import { access, readdir, readFile, rm, stat } from "node:fs/promises";
import { join, relative } from "node:path";
import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { realpathDeepest } from "@main/util/realpath-deepest";
import { isPathInsideWorkspace } from "@main/util/workspace-paths";
import type { KeptEdits } from "@shared/files/types";
import { createSerialQueue } from "@shared/util/serial-queue";
import { z } from "zod";
import { readHeadedFile, writeHeadedFile } from "./headed-file";

const FOLDER = "file-edits";

const headSchema = z.object({ path: z.string(), savedDigest: z.string(), file: z.string().optional() });

/** `file` is what `identityOf` told; edits of an earlier version lack it. */
type StoredEdits = KeptEdits & { file?: string };

const inTurn = createSerialQueue();

/** The file whose edits the window holds. */
let shownPath: string | null = null;

/** The one whose edits were last written: a full disk refuses them. */
let writtenPath: string | null = null;

const sha256 = (content: string | Buffer) => createHash("sha256").update(content).digest("hex");

/** The same under every name that a file is given. Undefined when nothing is there. */
async function identityOf(path: string): Promise<string | undefined> {
  const stats = await stat(path, { bigint: true }).catch(() => null);
  // A freed inode is used again, but for a file born later. Some file systems know only the last change, which a new name
  // doesn't touch.
  return stats ? `${stats.ino} ${stats.birthtimeNs || stats.mtimeNs}` : undefined;
}

/** The same for a file that two projects have, each by another way. */
const placeOf = async (path: string) => join(getGuiDataPath(FOLDER), sha256(await realpathDeepest(path)));

async function write({ text, ...head }: StoredEdits): Promise<void> {
  const place = await placeOf(head.path);
  // The editor may still have a file that was moved meanwhile.
  const file = (await identityOf(head.path)) ?? head.file ?? (await read(place))?.file;
  await writeHeadedFile(place, { ...head, file }, text);
}

async function read(place: string): Promise<StoredEdits | null> {
  const kept = await readHeadedFile(place, headSchema);
  return kept && { ...kept.head, text: kept.text };
}

const exists = (path: string) =>
  access(path).then(
    () => true,
    () => false,
  );

interface StrayEdits {
  kept: StoredEdits;
  place: string;
}

/** Those of files that are gone from their place in the folder. */
async function* strayEdits(folder: string): AsyncGenerator<StrayEdits> {
  const names = await readdir(getGuiDataPath(FOLDER)).catch(() => []);
  for (const place of names.map((name) => join(getGuiDataPath(FOLDER), name))) {
    const kept = await read(place);
    if (kept && isPathInsideWorkspace(folder, kept.path) && !(await exists(kept.path))) yield { kept, place };
  }
}

async function move({ kept, place }: StrayEdits, path: string): Promise<void> {
  await write({ ...kept, path });
  await rm(place, { force: true });
}

/** Those of a file that has since been moved within the folder, and still has its text. */
async function takeMovedEdits(path: string, folder: string): Promise<StoredEdits | null> {
  const moved = await identityOf(path);
  for await (const stray of strayEdits(folder)) {
    const { savedDigest, file } = stray.kept;
    if (!file || file !== moved || sha256(await readFile(path)) !== savedDigest) continue;
    await move(stray, path);
    return stray.kept;
  }
  return null;
}

/** Null forgets them. Never fails: the window holds them, too. */
export function keepFileEdits(path: string, edits: Omit<KeptEdits, "path"> | null): Promise<void> {
  shownPath = edits && path;
  return inTurn(async () => {
    try {
      if (edits) await write({ path, ...edits });
      else await rm(await placeOf(path), { force: true });
      writtenPath = edits && path;
    } catch (error) {
      writtenPath = null;
      appLog.warn("files", "Could not keep the unsaved edits of a file", error);
    }
  });
}

/** What was typed into the file and never saved, by now perhaps under another name in the folder. Never fails. */
export function readFileEdits(path: string, folder: string): Promise<KeptEdits | null> {
  return inTurn(async () => {
    try {
      const stored = (await read(await placeOf(path))) ?? (await takeMovedEdits(path, folder));
      if (!stored) return null;
      const { file, ...kept } = stored;
      return kept;
    } catch {
      return null;
    }
  });
}

/** After a whole project was moved. Never fails. */
export function moveFileEdits(from: string, to: string): Promise<void> {
  return inTurn(async () => {
    try {
      for await (const stray of strayEdits(from)) {
        const path = join(to, relative(from, stray.kept.path));
        // What was typed there since stays.
        if (!(await exists(await placeOf(path)))) await move(stray, path);
      }
    } catch (error) {
      appLog.warn("files", "Could not keep the unsaved edits of a moved project", error);
    }
  });
}

/** Whether the window may end without a question: what it holds of a file is there when that is opened again. */
export const areShownEditsKept = () => shownPath !== null && writtenPath === shownPath;

/** For when the user agreed to lose what the window holds. */
export async function forgetShownEdits(): Promise<void> {
  if (shownPath !== null) await keepFileEdits(shownPath, null);
}

/** For when the window lost them without a question. */
export function leaveShownEdits(): void {
  shownPath = null;
}
