export const TYPESAFE_API_KEY_ENV = "TYPESAFE_API_KEY";

/** 1 to 512 printable ASCII characters, no blank among them. */
const KEY_PATTERN = /^[\x21-\x7e]{1,512}$/;

export function normalizeTypeSafeApiKey(raw: unknown): string | null {
  const key = typeof raw === "string" ? raw.trim() : "";
  return KEY_PATTERN.test(key) ? key : null;
}
