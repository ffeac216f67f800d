import { readFileAsBase64 } from "@renderer/util/read-file-as-base64";
import {
  type AttachmentContent,
  assertAttachmentSize,
  decodeTextAttachment,
  imageMimeTypeForFileName,
} from "@shared/files/attachment-rules";

/** Reads only what the drop handed over; the host is never asked to open a dropped path. */
export async function readDroppedAttachment(file: File): Promise<AttachmentContent> {
  assertAttachmentSize(file.size);
  const { name } = file;
  const mimeType = imageMimeTypeForFileName(name);
  if (!mimeType) return { kind: "text", name, content: decodeTextAttachment(await file.arrayBuffer()) };
  return { kind: "image", name, image: { type: "image", mimeType, data: await readFileAsBase64(file) } };
}

/** Stands in for the path of a file that has none. */
export function fileKey(origin: "drop" | "clipboard", name: string, { size, lastModified }: File): string {
  return `${origin}://${name}-${size}-${lastModified}`;
}
