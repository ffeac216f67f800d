import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { listFolderSync } from "@main/storage/app-data-paths";
import { writeFileAtomicSync } from "@main/storage/atomic-write";
import { linkIntoPlaceSync } from "@main/storage/move-into-place";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { errorCode } from "@shared/util/errors";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

const IDENTITY_FILE = "product-identity.json";
const PREVIEW_IDENTITY_FILE = "preview-identity.json";
const PRODUCT = "morlex-oru";
const INVALID_IDENTITY = "Invalid saved product identity; preserve the profile and restore its identity file";
const INVALID_PREVIEW = "Invalid saved preview identity";
const MAX_NAME_LENGTH = 100;

const isControlCharacter = (character: string) => character < " " || character === "\x7f";

// Checked by hand: this runs before the browser starts, where loading a schema library would be felt.
function isValidName(name: unknown): name is string {
  if (!isString(name) || name !== name.trim()) return false;
  return name.length > 0 && name.length <= MAX_NAME_LENGTH && ![...name].some(isControlCharacter);
}

/** Written once and never replaced: the name keys everything the profile has encrypted. */
interface ProfileIdentity {
  version: 1;
  product: typeof PRODUCT;
  secureStorageName: string;
}

/** Must run before anything creates the folder, since a folder that holds something gets the older name. */
export function resolveProfileIdentity(dataDir: string, env: NodeJS.ProcessEnv): ProfileIdentity {
  const savedName = readSavedName(dataDir);
  const previewName = env.ORU_DESKTOP_PREVIEW_NAME;
  if (savedName && previewName && previewName !== savedName) {
    throw new Error("Preview name differs from the saved secure-storage identity");
  }
  const name = savedName ?? deriveName(dataDir, env);
  if (!isValidName(name)) throw new Error("Invalid secure-storage identity");
  return { version: 1, product: PRODUCT, secureStorageName: name };
}

/** Only for the holder of the instance lock. */
export function saveProfileIdentity(dataDir: string, identity: ProfileIdentity): void {
  const path = join(dataDir, IDENTITY_FILE);
  if (existsSync(path)) return;
  const content = `${JSON.stringify(identity)}\n`;
  // Half an identity file would stop every later start. A link appears whole and, unlike a move, replaces nothing.
  const draft = `${path}.new`;
  writeFileAtomicSync(draft, content);
  try {
    linkIntoPlaceSync(draft, path);
  } catch (error) {
    if (errorCode(error) === "EEXIST") throw error;
    // Not every file system has links.
    writeFileSync(path, content, { flag: "wx", mode: 0o600, flush: true });
  } finally {
    rmSync(draft, { force: true });
  }
}

function readSavedName(dataDir: string): string | undefined {
  const identity = readRecord(join(dataDir, IDENTITY_FILE), INVALID_IDENTITY);
  if (identity) {
    const { version, product, secureStorageName } = identity;
    if (version === 1 && product === PRODUCT && isValidName(secureStorageName)) return secureStorageName;
    throw new Error(INVALID_IDENTITY);
  }
  const preview = readRecord(join(dataDir, PREVIEW_IDENTITY_FILE), INVALID_PREVIEW);
  if (!preview) return undefined;
  if (preview.version === 1 && isValidName(preview.name)) return preview.name;
  throw new Error(INVALID_PREVIEW);
}

function readRecord(path: string, refusal: string): Record<string, unknown> | undefined {
  if (!existsSync(path)) return undefined;
  const saved = parseJson(readFileSync(path, "utf8"));
  if (saved === undefined) throw new Error(`${refusal}. ${path} is damaged.`);
  return isObject(saved) ? saved : {};
}

function deriveName(dataDir: string, env: NodeJS.ProcessEnv): string {
  const name = listFolderSync(dataDir).length > 0 ? "Oru Desktop" : ORU_DESKTOP_PRODUCT_NAME;
  if (env.ORU_DESKTOP_PREVIEW !== "1") return name;
  return env.ORU_DESKTOP_PREVIEW_NAME || `${name} Preview`;
}
