import { constants } from "node:fs";
import { open } from "node:fs/promises";

const MAX_PHOTO_BYTES = 5 * 1024 * 1024;

/** A photo as it is at one moment: neither a link to elsewhere, nor one that changes under our hands. */
export async function pickedPhoto(path: string): Promise<Uint8Array<ArrayBuffer>> {
  const file = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    const before = await file.stat();
    if (!before.isFile() || before.size < 1 || before.size > MAX_PHOTO_BYTES)
      throw new Error("Invalid photo size");
    const bytes = new Uint8Array(before.size + 1);
    let length = 0;
    while (length < bytes.length) {
      const { bytesRead } = await file.read(bytes, length, bytes.length - length, length);
      if (bytesRead === 0) break;
      length += bytesRead;
    }
    const after = await file.stat();
    if (length !== before.size || after.size !== before.size || after.mtimeMs !== before.mtimeMs)
      throw new Error("Photo changed while reading");
    return bytes.subarray(0, length);
  } finally {
    await file.close();
  }
}
