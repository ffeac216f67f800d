/*
 * Encrypts and decrypts short texts with one AES-256-GCM key that lives in the system's keyring.
 * The key is loaded, or created, on first need and then shared by all calls. A sealed text carries
 * all else that decryption needs: nonce, ciphertext and tag, in that order.
 */
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import type { SecureStrings } from "../desktop-types";

const CIPHER = "aes-256-gcm";
const KEY_BYTES = 32;
/**
 * This length and the tag's also mark where a sealed text is cut, so changing either makes
 * existing ones unreadable.
 */
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
/**
 * Under another account name no key would be found, a new one would be made, and earlier texts
 * could not be decrypted.
 */
const KEY_ACCOUNT = "master-key";

/** One random key per name, kept by the system's keyring and never in a file of ours. */
async function loadKey(name: string): Promise<Buffer> {
  const { AsyncEntry } = await import("@napi-rs/keyring");
  // Unpinned, Linux silently takes the kernel's memory store, which a reboot empties.
  const entry = new AsyncEntry(name, KEY_ACCOUNT, { linux: { store: "secret-service" } });
  const stored = await entry.getPassword();
  if (stored) return Buffer.from(stored, "base64");
  const key = randomBytes(KEY_BYTES);
  // Stored before it is returned: if the keyring refuses, the call fails and nothing gets
  // encrypted with a key that would be lost on exit.
  await entry.setPassword(key.toString("base64"));
  return key;
}

/** A GNOME keyring with an empty password writes its secrets readable. */
async function isKeyringPlainText(): Promise<boolean> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), ".local", "share"), "keyrings");
  const read = (file: string) => readFile(join(folder, file), "latin1").catch(() => "");
  // The file "default" holds the name of the default keyring; where it is missing or empty,
  // "login" is assumed.
  const name = (await read("default")).trim() || "login";
  return (await read(`${name}.keyring`)).startsWith("[keyring]");
}

export function createSecureStrings(storageName: () => string): SecureStrings {
  // The promise is kept, not the finished key, so calls that overlap on first use share one load.
  // Separate loads could each create a key, and the later would replace the earlier.
  let key: Promise<Buffer> | undefined;

  function getKey(): Promise<Buffer> {
    // A refusal isn't kept: the user may unlock the keyring and try again.
    key ??= loadKey(storageName()).catch((cause: unknown) => {
      key = undefined;
      throw new Error("Secure storage is unavailable", { cause });
    });
    return key;
  }

  async function getBackend(): ReturnType<SecureStrings["getBackend"]> {
    // Asking for the backend really loads the key, so the first call may create one or make the
    // system ask for the keyring's password.
    if (!(await getKey().catch(() => null))) return "unavailable";
    if (process.platform === "darwin") return "keychain";
    if (process.platform === "win32") return "credential-manager";
    return (await isKeyringPlainText()) ? "plain-text" : "secret-service";
  }

  const isAvailable = async () => !["unavailable", "plain-text"].includes(await getBackend());

  return {
    getBackend,
    isAvailable,
    async encrypt(text) {
      // A readable keyring is refused here too, but `decrypt` doesn't check for it, so texts
      // sealed earlier can still be opened.
      if (!(await isAvailable())) throw new Error("Secure storage is unavailable");
      // GCM loses its protection when a nonce repeats under the same key, so each text gets a
      // fresh one.
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, await getKey(), nonce);
      // Five bytes of text give 12 + 5 + 16 = 33. The order matters for the calls as well: the tag
      // exists only after `final()`.
      return Buffer.concat([nonce, cipher.update(text, "utf8"), cipher.final(), cipher.getAuthTag()]);
    },
    async decrypt(sealed) {
      const nonce = sealed.subarray(0, NONCE_BYTES);
      const decipher = createDecipheriv(CIPHER, await getKey(), nonce, { authTagLength: TAG_BYTES });
      // Must be set before `final()`, which throws if the key is another or a byte was changed, so
      // altered text is never returned.
      decipher.setAuthTag(sealed.subarray(-TAG_BYTES));
      return Buffer.concat([
        decipher.update(sealed.subarray(NONCE_BYTES, -TAG_BYTES)),
        decipher.final(),
      ]).toString();
    },
  };
}
