import { existsSync, linkSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { listFolderSync } from "@main/storage/app-data-paths";
import { writeFileAtomicSync } from "@main/storage/atomic-write";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { errorCode } from "@shared/util/errors";
import { z } from "zod";

const IDENTITY_FILE = "product-identity.json";
const PREVIEW_IDENTITY_FILE = "preview-identity.json";
const PRODUCT = "morlex-oru";
const MAX_NAME_LENGTH = 100;

const isControlCharacter = (character: string) => character < " " || character === "\x7f";

const validName = z
  .string()
  .refine(
    (name) =>
      name.length > 0 &&
      name.length <= MAX_NAME_LENGTH &&
      name === name.trim() &&
      ![...name].some(isControlCharacter),
  );

const profileIdentity = z.object({
  version: z.literal(1),
  product: z.literal(PRODUCT),
  secureStorageName: validName,
});

const previewIdentity = z.object({ version: z.literal(1), name: validName });

/** Written once and never replaced: the name keys everything the profile has encrypted. */
export type ProfileIdentity = z.infer<typeof profileIdentity>;

/** Must run before anything creates the folder, since a folder that holds something gets the older name. */
export function resolveProfileIdentity(dataDir: string, env: NodeJS.ProcessEnv): ProfileIdentity {
  const savedName = readSavedName(dataDir);
  const previewName = env.ORU_DESKTOP_PREVIEW_NAME;
  if (savedName && previewName && previewName !== savedName) {
    throw new Error("Preview name differs from the saved secure-storage identity");
  }
  const name = savedName ?? deriveName(dataDir, env);
  if (!validName.safeParse(name).success) throw new Error("Invalid secure-storage identity");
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
    linkSync(draft, path);
  } catch (error) {
    if (errorCode(error) === "EEXIST") throw error;
    // Not every file system has links.
    writeFileSync(path, content, { flag: "wx", mode: 0o600, flush: true });
  } finally {
    rmSync(draft, { force: true });
  }
}

function readSavedName(dataDir: string): string | undefined {
  const identity = readSaved(
    join(dataDir, IDENTITY_FILE),
    profileIdentity,
    "Invalid saved product identity; preserve the profile and restore its identity file",
  );
  if (identity) return identity.secureStorageName;
  return readSaved(join(dataDir, PREVIEW_IDENTITY_FILE), previewIdentity, "Invalid saved preview identity")
    ?.name;
}

function readSaved<Saved>(path: string, schema: z.ZodType<Saved>, refusal: string): Saved | undefined {
  if (!existsSync(path)) return undefined;
  const saved = schema.safeParse(JSON.parse(readFileSync(path, "utf8")));
  if (!saved.success) throw new Error(refusal);
  return saved.data;
}

function deriveName(dataDir: string, env: NodeJS.ProcessEnv): string {
  const name = listFolderSync(dataDir).length > 0 ? "Oru Desktop" : ORU_DESKTOP_PRODUCT_NAME;
  if (env.ORU_DESKTOP_PREVIEW !== "1") return name;
  return env.ORU_DESKTOP_PREVIEW_NAME || `${name} Preview`;
}
