import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { WorkspaceContentError } from "@main/content/content-error";
import { CONTENT_MODEL, OLDER_CONTENT_MODELS } from "@shared/content/content-model";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { storePath } from "./paths";
import type { StoreContext } from "./store-context";
import { type PlainFile, readStoreFile } from "./store-files";

export const DATABASE_FILE = ".zol/state/workspace.sqlite";
export const MARKER_FILE = ".zol/workspace.json";
export const MODEL_FILE = ".zol/model/content.json";

export const MARKER_TEXT = JSON.stringify({ contract: CONTENT_MODEL.contract, storage: DATABASE_FILE });

/** It says what the files and the database of this folder mean. */
export const MODEL_TEXT = `${JSON.stringify(CONTENT_MODEL, null, 2)}\n`;

/** Also when a formatter or a checkout with other line endings wrote it anew. */
export const isCurrentModel = (text?: string): boolean =>
  text === MODEL_TEXT || isDeepStrictEqual(parseJson(text ?? ""), CONTENT_MODEL);

const isOlderModel = (text = ""): boolean =>
  OLDER_CONTENT_MODELS.some((model) => isDeepStrictEqual(parseJson(text), model));

/** What is to be written when somebody wrote the model in another form. */
export function modelFile(store: StoreContext): PlainFile[] {
  const file = readStoreFile(store, MODEL_FILE);
  if (!file || file.bytes.toString() === MODEL_TEXT) return [];
  return [{ path: MODEL_FILE, bytes: Buffer.from(MODEL_TEXT), expected: file.digest }];
}

/**
 * Whether pages lie in the folder without the database that knows them: a clone of a project whose `.gitignore` names such
 * files is without it. Nor does one know them that a restore made before it was cut short.
 */
export function isDatabaseLost({ root, closed }: StoreContext): boolean {
  const pages = join(root, "pages");
  if (closed || !existsSync(join(root, MARKER_FILE)) || !existsSync(pages)) return false;
  return readdirSync(pages).some((id) => existsSync(join(pages, id, "page.json")));
}

/** Refuses a folder that is not a store of this model. Older ones may be opened, to be upgraded. */
export function checkModel(store: StoreContext, { allowOlder = false } = {}): void {
  for (const suffix of ["-wal", "-shm"]) storePath(store, DATABASE_FILE + suffix);
  const model = readStoreFile(store, MODEL_FILE)?.bytes.toString();
  const marker = parseJson(readStoreFile(store, MARKER_FILE)?.bytes.toString() ?? "");
  const isKnown = isCurrentModel(model) || (allowOlder && isOlderModel(model));
  if (!isKnown || !isObject(marker) || marker.contract !== CONTENT_MODEL.contract) {
    throw new WorkspaceContentError("model");
  }
}
