import { WorkspaceContentError } from "@main/content/content-error";
import { CONTENT_MODEL, OLDER_CONTENT_MODELS } from "@shared/content/content-model";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { storePath } from "./paths";
import type { StoreContext } from "./store-context";
import { readStoreFile } from "./store-files";

export const DATABASE_FILE = ".zol/state/workspace.sqlite";
export const MARKER_FILE = ".zol/workspace.json";
export const MODEL_FILE = ".zol/model/content.json";

export const MARKER_TEXT = JSON.stringify({ contract: CONTENT_MODEL.contract, storage: DATABASE_FILE });

const modelText = (model: object) => `${JSON.stringify(model, null, 2)}\n`;

/** Compared byte for byte: it says what the files and the database of this folder mean. */
export const MODEL_TEXT = modelText(CONTENT_MODEL);

const OLDER_MODEL_TEXTS = OLDER_CONTENT_MODELS.map(modelText);

/** Refuses a folder that is not a store of this model. Older ones may be opened, to be upgraded. */
export function checkModel(store: StoreContext, { allowOlder = false } = {}): void {
  for (const suffix of ["-wal", "-shm"]) storePath(store, DATABASE_FILE + suffix);
  const model = readStoreFile(store, MODEL_FILE)?.bytes.toString();
  const marker = parseJson(readStoreFile(store, MARKER_FILE)?.bytes.toString() ?? "");
  const isKnown = model === MODEL_TEXT || (allowOlder && OLDER_MODEL_TEXTS.includes(model ?? ""));
  if (!isKnown || !isObject(marker) || marker.contract !== CONTENT_MODEL.contract) {
    throw new WorkspaceContentError("model");
  }
}
