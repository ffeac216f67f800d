// Saving a file of the user's: the old text is never given up before the new one has its room on the disk.
import { randomBytes } from "node:crypto";
import type { Stats } from "node:fs";
import { constants, type FileHandle, open, realpath, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { errorCode } from "@shared/util/errors";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { moveIntoPlace } from "./move-into-place";

// Opening a named pipe would wait for its other end, and hold one of the host's few file threads meanwhile.
const OPEN_FLAGS = constants.O_WRONLY | constants.O_CREAT | constants.O_NONBLOCK;
/** The file may be written, but not replaced: the folder is closed to us, or it is another's, or mounted by itself. */
const CANNOT_REPLACE = ["EACCES", "EPERM", "EBUSY", "EROFS", "EINVAL", "ENOTSUP"];

const inTurn = createKeyedQueue();

/** In one step, by a twin with the same owner and mode. */
async function replace(path: string, bytes: Buffer, { uid, gid, mode }: Stats): Promise<void> {
  const twinPath = join(dirname(path), `.${randomBytes(6).toString("hex")}.tmp`);
  const twin = await open(twinPath, "wx", 0o600);
  try {
    await twin.chown(uid, gid);
    await twin.writeFile(bytes);
    await twin.chmod(mode);
    await twin.sync();
    await twin.close();
    await moveIntoPlace(twinPath, path);
  } catch (error) {
    await twin.close();
    await rm(twinPath, { force: true });
    throw error;
  }
}

async function writeFrom(file: FileHandle, bytes: Buffer, start: number): Promise<void> {
  for (let at = start; at < bytes.length; ) at += (await file.write(bytes, at, undefined, at)).bytesWritten;
}

/** What the file grows by is written first, so a full disk shows while the old text is still whole. */
async function overwrite(file: FileHandle, bytes: Buffer, { size }: Stats): Promise<void> {
  try {
    await writeFrom(file, bytes, size);
    await file.sync();
  } catch (error) {
    await file.truncate(size);
    throw error;
  }
  await writeFrom(file, bytes.subarray(0, size), 0);
  await file.truncate(bytes.length);
  await file.sync();
}

/** Links to the file, its owner and its mode stay what they are. A missing file is made, a missing folder is not. */
export function saveFile(path: string, content: string | Buffer): Promise<void> {
  return inTurn(path, async () => {
    const bytes = typeof content === "string" ? Buffer.from(content) : content;
    // Also refuses a read-only file, which replacing would not.
    const file = await open(path, OPEN_FLAGS);
    try {
      const stats = await file.stat();
      // Replacing would cut the file off from its other names.
      if (stats.nlink > 1 || !stats.isFile()) return await overwrite(file, bytes, stats);
      await replace(await realpath(path), bytes, stats).catch((error) => {
        if (!CANNOT_REPLACE.includes(errorCode(error) ?? "")) throw error;
        return overwrite(file, bytes, stats);
      });
    } finally {
      await file.close();
    }
  });
}
