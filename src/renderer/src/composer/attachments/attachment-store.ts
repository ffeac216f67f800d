import { formatIpcError } from "@renderer/util/ipc-error";
import type { ChatAttachment } from "@shared/files/attachment-rules";
import { create } from "zustand";

interface AttachmentState {
  attachments: ChatAttachment[];
  error: string | null;
  /** Batches still being read. Nothing is sent until they are done. */
  pendingReads: number;
}

/**
 * What the composer on screen holds. It is kept outside the component because the composer is mounted anew
 * when a conversation begins, and files still being read then have to arrive all the same.
 */
export const useAttachments = create<AttachmentState>(() => ({
  attachments: [],
  error: null,
  pendingReads: 0,
}));

/** A file that is attached again may have been changed since, and takes its own place. */
export function addAttachment(attachment: ChatAttachment): void {
  const { attachments } = useAttachments.getState();
  const place = attachments.findIndex(({ path }) => path === attachment.path);
  useAttachments.setState({
    attachments: place < 0 ? [...attachments, attachment] : attachments.with(place, attachment),
  });
}

/** A file that the user corrects in the editor before the message is sent goes along as it is by then. */
export function renewAttachment(path: string, content: string): void {
  const held = useAttachments.getState().attachments.find((attachment) => attachment.path === path);
  // Without the mark of the byte order, as it was read.
  if (held?.kind === "text") addAttachment({ ...held, content: content.replace(/^\uFEFF/, "") });
}

export function removeAttachment(path: string): void {
  useAttachments.setState(({ attachments }) => ({
    attachments: attachments.filter((held) => held.path !== path),
  }));
}

export function setAttachError(error: string | null): void {
  useAttachments.setState({ error });
}

export function failureText(error: unknown, fallback: string): string {
  return (error instanceof Error && formatIpcError(error)) || fallback;
}

/** Holds sending back until the work is done. */
export async function whileReading(work: () => Promise<unknown>): Promise<void> {
  const count = (step: number) =>
    useAttachments.setState(({ pendingReads }) => ({ pendingReads: pendingReads + step }));
  count(1);
  await work().finally(() => count(-1));
}
