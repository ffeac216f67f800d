// Files that the user picked in a dialog of the host; the page never names one.
import { constants } from "node:fs";
import { type FileHandle, lstat, open } from "node:fs/promises";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { saveFile } from "@main/storage/save-file";
import { errorCode } from "@shared/util/errors";
import { WorkspaceContentError } from "./content-error";

// Opening a named pipe would wait for its other end. Not every system can refuse links here, hence the look before.
const READ_FLAGS = constants.O_RDONLY | constants.O_NONBLOCK | constants.O_NOFOLLOW;

const statusOf = (file: FileHandle) => file.stat({ bigint: true });

/** The whole file, as it was at one moment. */
export async function readPicked(path: string, limit: number): Promise<Buffer> {
  if ((await lstat(path)).isSymbolicLink()) throw new WorkspaceContentError("storage");
  const file = await open(path, READ_FLAGS);
  try {
    const before = await statusOf(file);
    if (!before.isFile() || before.size > limit) throw new WorkspaceContentError("limit");
    const size = Number(before.size);
    // One byte more shows that the file has grown.
    const bytes = await readUpTo(file, size + 1);
    const after = await statusOf(file);
    const isUnchanged =
      bytes.length === size &&
      after.size === before.size &&
      after.mtimeNs === before.mtimeNs &&
      after.ctimeNs === before.ctimeNs;
    if (!isUnchanged) throw new WorkspaceContentError("conflict");
    return bytes;
  } finally {
    await file.close();
  }
}

async function readUpTo(file: FileHandle, length: number): Promise<Buffer> {
  const buffer = Buffer.allocUnsafe(length);
  let filled = 0;
  while (filled < length) {
    const { bytesRead } = await file.read(buffer, filled, length - filled, filled);
    if (bytesRead === 0) break;
    filled += bytesRead;
  }
  return buffer.subarray(0, filled);
}

/** Replaces a chosen file, which keeps its mode, or makes a new one for the owner only. Until then the old one stands. */
export async function savePickedOriginal(path: string, bytes: Buffer): Promise<void> {
  const target = await lstat(path).catch((error: unknown) => {
    if (errorCode(error) === "ENOENT") return undefined;
    throw error;
  });
  if (!target) return writeFileAtomic(path, bytes);
  // A file with other names may belong to something that the user did not choose.
  if (!target.isFile() || target.nlink !== 1) throw new WorkspaceContentError("path");
  await saveFile(path, bytes);
}
