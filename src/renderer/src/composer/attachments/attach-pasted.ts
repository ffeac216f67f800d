import { watchWorkspace } from "@renderer/store/workspaces/watch-workspace";
import { readFileAsBase64 } from "@renderer/util/read-file-as-base64";
import { assertAttachmentSize, SUPPORTED_IMAGE_EXTENSIONS } from "@shared/files/attachment-rules";
import { t } from "@shared/i18n/translate";
import type { ClipboardEvent } from "react";
import { addAttachment, failureText, setAttachError, whileReading } from "./attachment-store";
import { fileKey } from "./read-file";

const IMAGE_TYPE_PREFIX = "image/";
/** What the browser calls every screenshot. */
const ANONYMOUS_NAME = "image.png";

const isImage = ({ type }: { type: string }) => type.startsWith(IMAGE_TYPE_PREFIX);

/** Spreadsheets and word processors add a picture of the words that were copied. A picture by itself has no words. */
function isCopiedText(data: DataTransfer): boolean {
  const { body } = new DOMParser().parseFromString(data.getData("text/html"), "text/html");
  return data.getData("text/plain").trim() !== "" && body.textContent.trim() !== "";
}

/** Images become attachments; anything else is pasted as usual. */
export function handlePaste(event: ClipboardEvent): void {
  const { items, files } = event.clipboardData;
  const fromItems = Array.from(items).flatMap((item) => (isImage(item) && item.getAsFile()) || []);
  const images = fromItems.length > 0 ? fromItems : Array.from(files).filter(isImage);
  if (images.length === 0 || isCopiedText(event.clipboardData)) return;
  event.preventDefault();
  // Once for the whole paste, so that a good image doesn't wipe out the refusal of the one before it.
  setAttachError(null);
  void whileReading(() => Promise.all(images.map(attachImageFile)));
}

function imageSubtype(file: File): string {
  const type = file.type.toLowerCase();
  if (!isImage({ type })) throw new Error(t("chat.attach.onlyImagesPasted"));
  const subtype = type.slice(IMAGE_TYPE_PREFIX.length);
  if (!SUPPORTED_IMAGE_EXTENSIONS.includes(subtype)) {
    throw new Error(t("chat.attach.unsupportedImageType", { mimeType: type }));
  }
  return subtype === "jpg" ? "jpeg" : subtype;
}

export async function attachImageFile(file: File): Promise<void> {
  const isCurrent = watchWorkspace();
  try {
    const subtype = imageSubtype(file);
    assertAttachmentSize(file.size);
    const data = await readFileAsBase64(file);
    const isNamed = file.name !== "" && file.name !== ANONYMOUS_NAME;
    const name = isNamed ? file.name : `pasted-image.${subtype === "jpeg" ? "jpg" : subtype}`;
    const image = { type: "image", mimeType: IMAGE_TYPE_PREFIX + subtype, data } as const;
    if (isCurrent()) addAttachment({ kind: "image", name, path: fileKey("clipboard", name, file), image });
  } catch (error) {
    if (isCurrent()) setAttachError(failureText(error, t("chat.attach.pasteFailed")));
  }
}
