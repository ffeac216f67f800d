import { readFile, stat } from "node:fs/promises";
import { basename } from "node:path";
import {
  type AttachmentContent,
  assertAttachmentSize,
  decodeTextAttachment,
  imageMimeTypeForFileName,
} from "@shared/files/attachment-rules";
import { t } from "@shared/i18n/translate";

/** The name alone decides whether a file is an image. */
export async function readAttachment(filePath: string): Promise<AttachmentContent> {
  const stats = await stat(filePath);
  // These have no size, and reading one may never end.
  if (stats.isFIFO() || stats.isCharacterDevice()) throw new Error(t("errors.attachments.notText"));
  assertAttachmentSize(stats.size);
  const name = basename(filePath);
  const mimeType = imageMimeTypeForFileName(name);
  const bytes = await readFile(filePath);
  return mimeType
    ? { kind: "image", name, image: { type: "image", mimeType, data: bytes.toString("base64") } }
    : { kind: "text", name, content: decodeTextAttachment(bytes) };
}
