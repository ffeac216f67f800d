import type { SecureStrings } from "@main/shell/desktop-types";

/** Encrypts with a key that only the system's keyring holds. */
export interface SecureStringCodec {
  encrypt(text: string): Promise<Buffer>;
  decrypt(sealed: Buffer): Promise<string>;
}

/**
 * Fails with `refusal` where no keyring guards the key, and never falls back to clear text. Each call asks the
 * system anew, so a keyring that is unlocked later works from then on.
 */
export function createSecureCodec(secrets: SecureStrings, refusal: () => Error): SecureStringCodec {
  async function guarded<Result>(work: () => Promise<Result>): Promise<Result> {
    try {
      if (await secrets.isAvailable()) return await work();
    } catch (cause) {
      throw Object.assign(refusal(), { cause });
    }
    throw refusal();
  }

  return {
    encrypt: (text) => guarded(() => secrets.encrypt(text)),
    decrypt: (sealed) => guarded(() => secrets.decrypt(sealed)),
  };
}
