/*
 * Downloads one voice model from the hub into its own folder, file after file. The repository's
 * listing is narrowed to the files that the engine and precision need, the old folder is removed,
 * and each file is collected in memory, written under a temporary name and moved into place. The
 * manifest comes last, because it is what makes the model count as installed. One abort signal
 * runs through all requests and is checked again between the steps.
 */
import { createWriteStream } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { finished } from "node:stream/promises";
import { transferError } from "@main/downloads/transfer-error";
import { moveIntoPlace } from "@main/storage/move-into-place";
import { outsideAddress } from "@main/util/outside-addresses";
import { isPathInsideWorkspace } from "@main/util/workspace-paths";
import { selectVoiceModelFiles } from "@shared/voice/voice-files";
import type { VoiceModel, VoicePrecision } from "@shared/voice/voice-models";
import type { VoiceDownloadProgress } from "@shared/voice/voice-status";
import { z } from "zod";
import {
  MANIFEST_FILE_NAME,
  removeVoiceModel,
  voiceModelDir,
  writeVoiceModelManifest,
} from "./voice-model-store";

const hubListing = z.array(z.object({ type: z.string(), path: z.string() }));

interface DownloadOptions {
  signal: AbortSignal;
  /** Before and after each file. */
  onProgress(progress: VoiceDownloadProgress): void;
}

/** Replaces the model's folder. One that fails leaves its files, but no manifest. */
export async function downloadVoiceModel(
  { id, engine, repo }: VoiceModel,
  precision: VoicePrecision,
  { signal, onProgress }: DownloadOptions,
): Promise<void> {
  const folder = voiceModelDir(id);
  // A listed path such as "../x" would be joined to a place outside the folder, so it is dropped.
  // Comparing in lower case also drops "Manifest.json", which is the same file on a disk that
  // ignores case.
  const files = selectVoiceModelFiles(engine, precision, await listRepoFilesFromHub(repo, signal)).filter(
    // A repository's own manifest would pass for ours before the download has ended.
    (file) => isPathInsideWorkspace(folder, file) && file.toLowerCase() !== MANIFEST_FILE_NAME,
  );
  // Checked before the removal, so that an empty selection leaves an installed model as it was.
  if (files.length === 0) throw new Error(`No files matched ${id} at precision ${precision}`);
  // The last chance to cancel without losing the model that is already installed.
  signal.throwIfAborted();
  await removeVoiceModel(id);
  await mkdir(folder, { recursive: true });

  let receivedBytes = 0;
  // The total stays null, since the listing is read for types and paths only. For two files of 10
  // and 30 bytes, the completed files and received bytes go 0 and 0, 1 and 10, 1 and 10 again,
  // then 2 and 40.
  const report = (completedFiles: number, currentFile: string) =>
    onProgress({ completedFiles, totalFiles: files.length, receivedBytes, totalBytes: null, currentFile });
  for (const [index, file] of files.entries()) {
    signal.throwIfAborted();
    report(index, file);
    const chunks = await fetchFile(repo, file, signal);
    receivedBytes += await writeChunks(join(folder, file), chunks);
    report(index + 1, file);
  }
  // Without this, an abort during the last write would still end in a manifest.
  signal.throwIfAborted();
  await writeVoiceModelManifest({ id, precision, repo, files, installedAt: new Date().toISOString() });
}

/**
 * Trailing slashes of the address are cut, so that exactly one stands before the path.
 */
const hubUrl = (path: string) => `${outsideAddress("speechModelHub").replace(/\/+$/, "")}/${path}`;

/**
 * Makes the handler for a failed transfer. After a cancellation it throws the signal's own reason,
 * and only other failures are turned into a transfer error with the name.
 */
function failTransfer(name: string, signal: AbortSignal) {
  return (error: unknown): never => {
    signal.throwIfAborted();
    throw transferError(name, error);
  };
}

async function listRepoFilesFromHub(repo: string, signal: AbortSignal): Promise<string[]> {
  const fail = failTransfer(repo, signal);
  const response = await fetch(hubUrl(`api/models/${repo}/tree/main?recursive=true`), { signal }).catch(fail);
  if (!response.ok) throw new Error(`Failed to list ${repo}: HTTP ${response.status}`);
  // A reply of another shape counts as an empty listing.
  const entries = hubListing.safeParse(await response.json().catch(fail)).data ?? [];
  return entries.filter(({ type }) => type !== "directory").map(({ path }) => path);
}

async function fetchFile(repo: string, file: string, signal: AbortSignal): Promise<Uint8Array[]> {
  const fail = failTransfer(file, signal);
  // Each segment is encoded by itself, which keeps the slashes: "a b/c.bin" becomes "a%20b/c.bin".
  const path = file.split("/").map(encodeURIComponent).join("/");
  const url = hubUrl(`${repo}/resolve/main/${path}?download=true`);
  const { ok, status, body } = await fetch(url, { signal }).catch(fail);
  if (!ok || !body) throw new Error(`Failed to download ${file}: HTTP ${status}`);
  const chunks: Uint8Array[] = [];
  try {
    for await (const chunk of body) chunks.push(chunk);
  } catch (error) {
    fail(error);
  }
  return chunks;
}

/** One vectored write: joining a gigabyte first would stall the host and need the memory twice. */
async function writeChunks(path: string, chunks: Uint8Array[]): Promise<number> {
  const unfinished = `${path}.part`;
  await mkdir(dirname(path), { recursive: true });
  // A corked stream goes on after a short write, which is how a full disk first shows.
  const stream = createWriteStream(unfinished, { flush: true });
  stream.cork();
  for (const chunk of chunks) stream.write(chunk);
  // Ending the stream also lifts the cork, so the collected chunks go out here.
  await finished(stream.end()).catch(async (error) => {
    // It would keep the disk full, and the settings can remove only an installed model.
    await rm(unfinished, { force: true });
    throw error;
  });
  // The final name appears only after the whole file has been written and flushed.
  await moveIntoPlace(unfinished, path);
  return stream.bytesWritten;
}
