import { readFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { normalizeTypeSafeApiKey, TYPESAFE_API_KEY_ENV } from "@shared/packages/typesafe";

const keyPath = () => getGuiDataPath("typesafe-api-key");

function readKey(): string | null {
  try {
    return normalizeTypeSafeApiKey(readFileSync(keyPath(), "utf8"));
  } catch {
    return null;
  }
}

/** The user's key, in an owner-only file. It goes to engines and never to the settings, the log or the page. */
class TypeSafeKeyStore {
  /** Undefined until first read. */
  private key: string | null | undefined;

  getSavedKey(): string | null {
    if (this.key === undefined) this.key = readKey();
    return this.key;
  }

  /** False for a value that is no key. */
  async save(raw: unknown): Promise<boolean> {
    const key = normalizeTypeSafeApiKey(raw);
    if (key === null) return false;
    await writeFileAtomic(keyPath(), `${key}\n`, { isUsersOwn: true });
    this.key = key;
    return true;
  }

  async clear(): Promise<void> {
    await rm(keyPath(), { force: true });
    this.key = null;
  }
}

export const typeSafeKeyStore = new TypeSafeKeyStore();

/** A key set in the user's shell wins over the saved one. */
export function typeSafeKeyEnv(
  savedKey: string | null,
  inherited: NodeJS.ProcessEnv,
): Record<string, string> {
  return savedKey && !inherited[TYPESAFE_API_KEY_ENV] ? { [TYPESAFE_API_KEY_ENV]: savedKey } : {};
}
