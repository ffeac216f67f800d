/*
 * Keeps the installed voice models on disk, with one folder for each id and a manifest inside it.
 * The manifest decides what counts as installed: the listing reads it back through a schema, and a
 * removal deletes it before the rest.
 */
import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { VOICE_PRECISIONS } from "@shared/voice/voice-models";
import type { VoiceModelManifest } from "@shared/voice/voice-status";
import { z } from "zod";

const VOICE_MODELS_DIR_NAME = "speech-models";
/**
 * Must stay in lower case, since the download compares it with lowercased file names.
 */
export const MANIFEST_FILE_NAME = "manifest.json";

/** An id and a list of files make a model count as installed. */
const storedManifest = z.object({
  id: z.string(),
  precision: z.enum(VOICE_PRECISIONS).catch("int8"),
  repo: z.string().catch(""),
  files: z.array(z.string()),
  installedAt: z.string().catch(""),
});

export const getVoiceModelsDir = () => getGuiDataPath(VOICE_MODELS_DIR_NAME);
export const voiceModelDir = (id: string) => join(getVoiceModelsDir(), id);

const manifestPath = (id: string) => join(voiceModelDir(id), MANIFEST_FILE_NAME);

async function readVoiceModelManifest(id: string): Promise<VoiceModelManifest | undefined> {
  // Without a valid id or file list the result is undefined. An unknown precision is read as
  // "int8", and a missing repository or date as empty text.
  return storedManifest.safeParse(await readJsonFile(manifestPath(id))).data;
}

export function writeVoiceModelManifest(manifest: VoiceModelManifest): Promise<void> {
  return writeJsonFile(manifestPath(manifest.id), manifest);
}

export async function listInstalledVoiceModels(): Promise<VoiceModelManifest[]> {
  // Before the first install the folder may not exist, which counts as no models.
  const folders = await readdir(getVoiceModelsDir()).catch(() => []);
  const manifests = await Promise.all(folders.map(readVoiceModelManifest));
  return manifests.filter((manifest) => manifest !== undefined);
}

export async function removeVoiceModel(id: string): Promise<void> {
  // The manifest goes first, so that a removal which breaks off leaves nothing that counts as installed.
  await rm(manifestPath(id), { force: true });
  // With force, a model that isn't there is no error; a first download relies on that.
  await rm(voiceModelDir(id), { recursive: true, force: true });
}
