/*
 * Reads a file for editing, or tells why it can't be edited. Errors other than a missing path are
 * thrown on.
 */
import { isUtf8 } from "node:buffer";
import { readFile, stat } from "node:fs/promises";
import { type EditableFile, MAX_EDITABLE_MEGABYTES } from "@shared/files/types";
import { errorCode } from "@shared/util/errors";

const GONE = ["ENOENT", "ENOTDIR"];

export async function readEditableFile(path: string): Promise<EditableFile> {
  try {
    const stats = await stat(path);
    // Reading a pipe or a device may never end.
    if (!stats.isFile()) return { kind: "notText" };
    if (stats.size > MAX_EDITABLE_MEGABYTES * 2 ** 20) return { kind: "tooLarge" };
    const bytes = await readFile(path);
    // UTF-16 text is usually refused here too, as its plain Latin letters contain zero bytes.
    if (bytes.includes(0)) return { kind: "notText" };
    // Invalid bytes become replacement characters in `content`; `isUtf8` is then false.
    return { kind: "text", content: bytes.toString("utf8"), isUtf8: isUtf8(bytes) };
  } catch (error) {
    if (GONE.includes(errorCode(error) ?? "")) return { kind: "missing" };
    throw error;
  }
}
