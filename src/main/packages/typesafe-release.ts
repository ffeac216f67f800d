// The one release of the TypeSafe skill that this build installs.
import { readCappedBytes } from "@main/downloads/guarded-fetch";
import { transferError } from "@main/downloads/transfer-error";
import { sha256 } from "@main/util/digest";
import { outsideAddress } from "@main/util/outside-addresses";
import { t } from "@shared/i18n/translate";

export const TYPESAFE_SKILL_NAME = "typesafe-ai";
/**
 * Part of the download address and of the install marker. The pinned digests belong to the files
 * of this version, so they must change together with it.
 */
export const TYPESAFE_SKILL_VERSION = "v0.5.7";

const DOWNLOAD_TIMEOUT_MS = 30_000;
const MAX_SKILL_FILE_BYTES = 5_000_000;
/**
 * Lowercase only, since the digests are compared as plain strings.
 */
const SHA256_PATTERN = /^[0-9a-f]{64}$/;

interface PinnedFile {
  name: string;
  /** SHA-256. */
  digest: string;
}

/** The build writes both digests into the program (scripts/bundles.mjs); no variable changes them afterwards. */
const pinnedFiles = (): PinnedFile[] => [
  { name: "SKILL.md", digest: process.env.ORU_BUILD_TYPESAFE_SKILL_SHA256 ?? "" },
  { name: "LICENSE", digest: process.env.ORU_BUILD_TYPESAFE_LICENSE_SHA256 ?? "" },
];

function typeSafeSkillFileUrl(name: string): string {
  return `${outsideAddress("typeSafeSkills")}/${TYPESAFE_SKILL_VERSION}/skills/${TYPESAFE_SKILL_NAME}/${name}`;
}

async function downloadVerified({ name: file, digest }: PinnedFile): Promise<Buffer> {
  const url = typeSafeSkillFileUrl(file);
  // Only a request that fails outright is translated here; an answer with an error status is
  // handled below.
  const response = await fetch(url, { signal: AbortSignal.timeout(DOWNLOAD_TIMEOUT_MS) }).catch((error) => {
    throw transferError(file, error);
  });
  if (!response.ok) {
    // The body won't be read, and cancelling it lets the connection go.
    await response.body?.cancel();
    throw new Error(t("errors.typesafe.skillDownloadFailed", { file, status: response.status }));
  }
  // One message serves both the capped read and the digest check, since a file over the limit
  // can't be the pinned one either.
  const mismatch = t("errors.typesafe.skillChecksumMismatch", { file });
  const bytes = await readCappedBytes(response, MAX_SKILL_FILE_BYTES, mismatch);
  // Compared before the bytes are returned, so nothing unverified reaches the code that writes
  // files.
  if (sha256(bytes) !== digest) throw new Error(mismatch);
  return bytes;
}

/** Every file of the release, byte for byte as pinned, or a failure. */
export async function downloadTypeSafeRelease(): Promise<{ name: string; bytes: Buffer }[]> {
  const files = pinnedFiles();
  // Checked for all files before the first request: one badly formed digest stops the release
  // without any download.
  if (!files.every(({ digest }) => SHA256_PATTERN.test(digest)))
    throw new Error(t("errors.typesafe.skillNotPinned"));
  // One failure rejects the whole set, so the caller never holds half a release. The results keep
  // the order of the pinned files.
  return Promise.all(files.map(async (file) => ({ name: file.name, bytes: await downloadVerified(file) })));
}
