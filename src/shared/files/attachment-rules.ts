import { t } from "@shared/i18n/translate";

const MAX_ATTACHMENT_MEGABYTES = 25;
const BYTES_PER_MEGABYTE = 1024 * 1024;
const NUL_CHARACTER = "\0";
const PDF_SIGNATURE = "%PDF-";

const IMAGE_MIME_BY_EXTENSION = new Map([
  ["png", "image/png"],
  ["jpg", "image/jpeg"],
  ["jpeg", "image/jpeg"],
  ["gif", "image/gif"],
  ["webp", "image/webp"],
  ["avif", "image/avif"],
  ["bmp", "image/bmp"],
  ["ico", "image/x-icon"],
]);

/** What may be pasted, and what the dialog offers as images. */
export const SUPPORTED_IMAGE_EXTENSIONS = ["png", "jpg", "jpeg", "gif", "webp"];

/** A file read for the composer. An image's `data` is Base64 without any prefix. */
export type AttachmentContent =
  | { kind: "image"; name: string; image: { type: "image"; mimeType: string; data: string } }
  | { kind: "text"; name: string; content: string };

/** `path` tells the attachments of one composer apart. */
export type ChatAttachment = AttachmentContent & { path: string };

/** Of a message that isn't sent yet. */
export interface KeptAttachment {
  workspaceId: string;
  attachment: ChatAttachment;
}

export function assertAttachmentSize(sizeBytes: number): void {
  if (sizeBytes > MAX_ATTACHMENT_MEGABYTES * BYTES_PER_MEGABYTE) {
    throw new Error(t("errors.attachments.tooLarge", { limit: MAX_ATTACHMENT_MEGABYTES }));
  }
}

export function imageMimeTypeForFileName(fileName: string): string | null {
  const dot = fileName.lastIndexOf(".");
  if (dot <= 0) return null;
  return IMAGE_MIME_BY_EXTENSION.get(fileName.slice(dot + 1).toLowerCase()) ?? null;
}

function decodeUtf8(bytes: Uint8Array | ArrayBuffer): string | null {
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return null;
  }
}

/** Binary files and PDFs are never inlined into a prompt, even when they happen to be valid UTF-8. */
export function decodeTextAttachment(bytes: Uint8Array | ArrayBuffer): string {
  const text = decodeUtf8(bytes);
  if (text === null || text.includes(NUL_CHARACTER) || text.startsWith(PDF_SIGNATURE)) {
    throw new Error(t("errors.attachments.notText"));
  }
  return text;
}
