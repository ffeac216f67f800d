/*
 * Reads a session file's metadata by one of two routes, chosen by size. A file of up to
 * `WHOLE_FILE_BYTES` is read and scanned in one go; a larger one has its head and tail scanned,
 * and the searches that stream from the path run only for what those two left open. Both routes
 * end in `describe`, which settles the fallbacks between name, title and null.
 */
import { type FileHandle, open } from "node:fs/promises";
import { sessionPreview } from "@shared/sessions/session-preview";
import type { SessionContentState } from "@shared/sessions/types";
import { createFileCache } from "./files/file-cache";
import { type LineScan, scanLines } from "./files/scan-lines";
import type { NameState } from "./files/session-name";
import type { SessionHeader } from "./files/session-records";
import { inspectSessionContent, streamFirstUserMessage, streamLatestName } from "./files/stream-searches";
import { HEAD_SCAN_BYTES, METADATA_CACHE_MAX, TAIL_SCAN_BYTES, WHOLE_FILE_BYTES } from "./limits";

export { inspectSessionContent };

interface SessionMetadata {
  header: SessionHeader | null;
  name: string | null;
  preview: string | null;
  contentState: SessionContentState;
}

/**
 * Every failed read hands out this same object, so a caller must not modify it.
 */
const UNREADABLE: SessionMetadata = { header: null, name: null, preview: null, contentState: "unknown" };

/** Most sessions are never renamed; a search of the raw bytes tells so without decoding them. */
const SESSION_INFO_MARKER = '"session_info"';

async function withFile<Result>(path: string, use: (file: FileHandle, size: number) => Promise<Result>) {
  const file = await open(path);
  try {
    // The `await` matters: without it the `finally` would close the file while `use` was still
    // reading.
    return await use(file, (await file.stat()).size);
  } finally {
    await file.close();
  }
}

async function readRange(file: FileHandle, start: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(length), 0, length, start);
  // `allocUnsafe` leaves old memory in the buffer, so a read that came up short must be cut to the
  // bytes that really arrived.
  return buffer.subarray(0, bytesRead);
}

/** The whole records of a file's beginning: a range that was cut ends in a fragment. */
function leadingLines(bytes: Buffer, cut: boolean): string[] {
  const lines = bytes.toString("utf8").split("\n");
  // A cut range "a\nb\nc" gives only "a" and "b". A character split by the cut goes with the
  // fragment.
  return cut ? lines.slice(0, -1) : lines;
}

async function readTailName(file: FileHandle, size: number): Promise<NameState> {
  // Needs a size of at least `TAIL_SCAN_BYTES`, or the start would be negative.
  const tail = await readRange(file, size - TAIL_SCAN_BYTES, TAIL_SCAN_BYTES);
  if (!tail.includes(SESSION_INFO_MARKER)) return undefined;
  return scanLines(tail.toString("utf8").split("\n"), { skipPartialFirstLine: true }).name;
}

function describe(scan: LineScan, name: NameState, text: string | null, contentState: SessionContentState) {
  return {
    header: scan.header,
    name: name ?? scan.title ?? null,
    preview: text === null ? null : sessionPreview(text),
    contentState,
  };
}

async function readWholeFile(file: FileHandle, size: number): Promise<SessionMetadata> {
  const bytes = await readRange(file, 0, size);
  const scan = scanLines(leadingLines(bytes, false), { wantName: bytes.includes(SESSION_INFO_MARKER) });
  // A scan without content proves the session empty only if the header was found and no line was
  // broken.
  const withoutContent = scan.header && !scan.sawBrokenLine ? "empty" : "unknown";
  return describe(scan, scan.name, scan.firstUserText, scan.sawContent ? "non-empty" : withoutContent);
}

async function readLargeFile(path: string, file: FileHandle, size: number): Promise<SessionMetadata> {
  const head = await readRange(file, 0, HEAD_SCAN_BYTES);
  const scan = scanLines(leadingLines(head, true), { wantName: head.includes(SESSION_INFO_MARKER) });
  let name = await readTailName(file, size);
  // The tail goes first because a later name replaces an earlier one. Only undefined lets the
  // search go on.
  if (name === undefined) name = scan.name;
  if (name === undefined && scan.title === undefined) name = await streamLatestName(path);
  const text = scan.firstUserText ?? (await streamFirstUserMessage(path));
  // A head without content says nothing of the rest, so the file itself is inspected.
  return describe(scan, name, text, scan.sawContent ? "non-empty" : await inspectSessionContent(path));
}

/** Header, name, preview and emptiness of a session, without loading a large file whole. Never fails. */
export function readSessionMetadata(path: string): Promise<SessionMetadata> {
  return withFile(path, (file, size) =>
    size <= WHOLE_FILE_BYTES ? readWholeFile(file, size) : readLargeFile(path, file, size),
  ).catch(() => UNREADABLE);
}

/** `modifiedMs` is the modification time the caller has just read for the file. */
export const readSessionMetadataCached: (path: string, modifiedMs: number) => Promise<SessionMetadata> =
  createFileCache(METADATA_CACHE_MAX, readSessionMetadata);

/** The first user message as stored: not shortened, and with any preamble. */
export function readFirstUserMessage(path: string): Promise<string | null> {
  return withFile(path, async (file, size) => {
    const cut = size > HEAD_SCAN_BYTES;
    const head = await readRange(file, 0, Math.min(size, HEAD_SCAN_BYTES));
    const { firstUserText } = scanLines(leadingLines(head, cut), { wantName: false });
    // An uncut head was the whole file, so a miss there is final.
    return firstUserText ?? (cut ? streamFirstUserMessage(path) : null);
  }).catch(() => null);
}
