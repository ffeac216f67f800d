import mammoth from "mammoth";
import { measureArchive } from "./measure-archive";

/** It is all unpacked into memory, which the thread's own limit doesn't cover. */
const MAX_UNPACKED_BYTES = 100 * 1_048_576;

export async function readDocx(bytes: Uint8Array): Promise<{ text: string }> {
  const archive = Buffer.from(bytes);
  measureArchive(archive, MAX_UNPACKED_BYTES);
  const { value } = await mammoth.extractRawText({ buffer: archive });
  return { text: value };
}
