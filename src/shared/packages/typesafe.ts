export const TYPESAFE_API_KEY_ENV = "TYPESAFE_API_KEY";

/** 1 to 512 printable ASCII characters, no blank among them. */
const KEY_PATTERN = /^[\x21-\x7e]{1,512}$/;

export function normalizeTypeSafeApiKey(raw: unknown): string | null {
  const key = typeof raw === "string" ? raw.trim() : "";
  return KEY_PATTERN.test(key) ? key : null;
}

export interface TypeSafeSkillStatus {
  /** "installed" only for a copy that this application put there. */
  state: "not-installed" | "installed" | "installed-elsewhere";
  installedVersion: string | null;
  pinnedVersion: string;
  directory: string;
}

/** Never holds the key itself. */
export interface TypeSafeStatus {
  savedKey: boolean;
  environmentKey: boolean;
  skill: TypeSafeSkillStatus;
  /** The service's own pages. Outside addresses are the host's to know. */
  links: Record<"apiKeys" | "introduction" | "agentSkill", string>;
}

export type TypeSafeSaveKeyResult = { ok: false } | { ok: true; status: TypeSafeStatus };
