// The pictures and files of messages that are not sent yet, so that they outlive the window.
import { createHash } from "node:crypto";
import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import type { ChatAttachment, KeptAttachment } from "@shared/files/attachment-rules";
import { createSerialQueue } from "@shared/util/serial-queue";
import { z } from "zod";
import { readHeadedFile, writeHeadedFile } from "./headed-file";

const FOLDER = "unsent-attachments";

const named = { workspaceId: z.string(), path: z.string(), name: z.string() };
const headSchema = z.discriminatedUnion("kind", [
  z.object({ ...named, kind: z.literal("image"), mimeType: z.string() }),
  z.object({ ...named, kind: z.literal("text") }),
]);

/**
 * Keeping, forgetting and reading share this one queue, so a removal asked for after a write of
 * the same attachment runs after it, and no read sees a half-done sequence.
 */
const inTurn = createSerialQueue();

/**
 * The pair is hashed as a JSON array, which keeps its parts apart: ("a", "bc") and ("ab", "c") get
 * different names. The hex digest is a valid file name whatever the path contains, and keeping the
 * same path again in a workspace replaces its file.
 */
function placeOf(workspaceId: string, path: string): string {
  const name = createHash("sha256")
    .update(JSON.stringify([workspaceId, path]))
    .digest("hex");
  return join(getGuiDataPath(FOLDER), name);
}

function write(workspaceId: string, attachment: ChatAttachment): Promise<void> {
  const { path, name, kind } = attachment;
  const place = placeOf(workspaceId, path);
  const head = { workspaceId, path, name, kind };
  if (attachment.kind === "text") return writeHeadedFile(place, head, attachment.content);
  const { mimeType, data } = attachment.image;
  return writeHeadedFile(place, { ...head, mimeType }, data);
}

export function keepAttachment(workspaceId: string, attachment: ChatAttachment): Promise<void> {
  return inTurn(() => write(workspaceId, attachment));
}

export function forgetAttachment(workspaceId: string, path: string): Promise<void> {
  // With `force`, forgetting an attachment that was never kept is no error.
  return inTurn(() => rm(placeOf(workspaceId, path), { force: true }));
}

/**
 * A list of one or none, so that `flat` in `readAttachments` drops what is damaged.
 */
async function read(place: string): Promise<KeptAttachment[]> {
  const kept = await readHeadedFile(place, headSchema);
  if (!kept) return [];
  const { workspaceId, path, name, ...head } = kept.head;
  const attachment: ChatAttachment =
    head.kind === "text"
      ? { path, name, kind: "text", content: kept.text }
      : { path, name, kind: "image", image: { type: "image", mimeType: head.mimeType, data: kept.text } };
  return [{ workspaceId, attachment }];
}

/** Of every workspace, the oldest first. */
export function readAttachments(): Promise<KeptAttachment[]> {
  return inTurn(async () => {
    // Until something has been kept the folder may not exist, which counts as empty.
    const names = await readdir(getGuiDataPath(FOLDER)).catch(() => []);
    const places = names.map((name) => join(getGuiDataPath(FOLDER), name));
    // Keeping an attachment again rewrites its file, so it then counts as the newest.
    const aged = await Promise.all(places.map(async (place) => ({ place, at: (await stat(place)).mtimeMs })));
    const inOrder = aged.toSorted((a, b) => a.at - b.at);
    // `Promise.all` returns results in the order of its input, so the sorting holds whichever read
    // ends first.
    return (await Promise.all(inOrder.map(({ place }) => read(place)))).flat();
  });
}
