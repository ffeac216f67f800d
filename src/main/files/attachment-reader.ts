import { readFile, stat } from "node:fs/promises";
import { basename } from "node:path";
import {
  type AttachmentContent,
  assertAttachmentSize,
  decodeTextAttachment,
  imageMimeTypeForFileName,
} from "@shared/files/attachment-rules";

/** The name alone decides whether a file is an image. */
export async function readAttachment(filePath: string): Promise<AttachmentContent> {
  assertAttachmentSize((await stat(filePath)).size);
  const name = basename(filePath);
  const mimeType = imageMimeTypeForFileName(name);
  const bytes = await readFile(filePath);
  return mimeType
    ? { kind: "image", name, image: { type: "image", mimeType, data: bytes.toString("base64") } }
    : { kind: "text", name, content: decodeTextAttachment(bytes) };
}
