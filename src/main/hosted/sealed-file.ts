import { readFile } from "node:fs/promises";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { errorCode } from "@shared/util/errors";
import { parseJson } from "@shared/util/json";
import type { SecureStringCodec } from "./secure-codec";

/** Nothing of the value stands in the file in the clear. */
export async function writeSealed(codec: SecureStringCodec, path: string, value: unknown): Promise<void> {
  await writeFileAtomic(path, await codec.encrypt(JSON.stringify(value)));
}

/** Undefined when there is no file; fails when it can't be read, decrypted or parsed. */
export async function readSealed(codec: SecureStringCodec, path: string): Promise<unknown> {
  const sealed = await readFile(path).catch((error: unknown) => {
    if (errorCode(error) === "ENOENT") return undefined;
    throw error;
  });
  if (!sealed) return undefined;
  const value = parseJson(await codec.decrypt(sealed));
  // The parser's own error would quote what it read, and that may be a token.
  if (value === undefined) throw new Error("A sealed file is damaged");
  return value;
}
