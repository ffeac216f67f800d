/*
 * Turns files picked in the dialog or dropped on the composer into attachments. Both ways build a
 * list of sources with a deferred `read` and hand it to `stageAttachmentBatch`, which reads them
 * one after another, adds what succeeded and shows the failures together, one per line. The
 * previous error is cleared first, before the batch can set a new one.
 */
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { watchWorkspace } from "@renderer/store/workspaces/watch-workspace";
import {
  type AttachmentContent,
  type ChatAttachment,
  SUPPORTED_IMAGE_EXTENSIONS,
} from "@shared/files/attachment-rules";
import { t } from "@shared/i18n/translate";
import { addAttachment, failureText, setAttachError, whileReading } from "./attachment-store";
import { fileKey, readDroppedAttachment } from "./read-file";

export interface AttachmentSource {
  /** Names the file in an error line. */
  label: string;
  /**
   * Identifies the attachment in the store: a later one with the same path replaces the earlier
   * one in its place.
   */
  path: string;
  read(): Promise<AttachmentContent>;
}

/** One failed file doesn't stop the others. Null once the batch is no longer wanted. */
async function readAttachmentBatch(sources: AttachmentSource[], isBatchCurrent: () => boolean) {
  const attachments: ChatAttachment[] = [];
  const errors: string[] = [];
  for (const { label, path, read } of sources) {
    try {
      attachments.push({ ...(await read()), path });
    } catch (error) {
      errors.push(`${label}: ${failureText(error, t("chat.attach.attachFailed"))}`);
    }
    // Asked after each read, failed ones too. Null also discards what was read before, so nothing
    // of an unwanted batch reaches the store, not even its errors.
    if (!isBatchCurrent()) return null;
  }
  return { attachments, errors };
}

/** Files chosen in one workspace never land in another's composer. */
export function stageAttachmentBatch(sources: AttachmentSource[]): Promise<void> {
  return whileReading(async () => {
    // The watch begins before the first read, so that a switch during any of the reads counts.
    const batch = await readAttachmentBatch(sources, watchWorkspace());
    if (!batch) return;
    batch.attachments.forEach(addAttachment);
    if (batch.errors.length > 0) setAttachError(batch.errors.join("\n"));
    requestComposerFocus();
  });
}

export async function handleAttachFile(): Promise<void> {
  setAttachError(null);
  try {
    const paths = await oruDesktop.system.openAttachmentDialog({
      title: t("common.attachFile"),
      filters: [
        { name: t("chat.attach.imagesFilter"), extensions: SUPPORTED_IMAGE_EXTENSIONS },
        { name: t("chat.attach.allFilesFilter"), extensions: ["*"] },
      ],
    });
    await stageAttachmentBatch(
      paths.map((path) => ({ label: path, path, read: () => oruDesktop.files.readAttachment(path) })),
    );
  } catch (error) {
    setAttachError(failureText(error, t("chat.attach.attachFailed")));
  }
}

/**
 * When the desktop gives no path, `fileKey` builds one: notes.txt with 12 bytes, modified at 1000,
 * gets a key ending in `notes.txt-12-1000`.
 */
export function attachDropped(files: File[]): Promise<void> {
  setAttachError(null);
  return stageAttachmentBatch(
    files.map((file) => ({
      label: file.name,
      path: oruDesktop.system.getPathForFile(file) || fileKey("drop", file.name, file),
      read: () => readDroppedAttachment(file),
    })),
  );
}
