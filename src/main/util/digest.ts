import { createHash } from "node:crypto";

const SHORT_DIGEST_LENGTH = 24;

/** SHA-256 in lowercase hexadecimal; a text counts as UTF-8. */
export const sha256 = (content: string | Uint8Array): string =>
  createHash("sha256").update(content).digest("hex");

/** For names made of an identity, so that a repeated operation names the same thing again. */
export const shortDigest = (identity: string): string => sha256(identity).slice(0, SHORT_DIGEST_LENGTH);
