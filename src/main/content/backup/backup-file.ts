import { constants } from "node:buffer";
import { WorkspaceContentError } from "@main/content/content-error";
import { CONTENT_MODEL, OLDER_CONTENT_MODELS } from "@shared/content/content-model";
import { parseJson } from "@shared/util/json";
import { accepts, anyObject, digest, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";

/** The engine holds no longer text; no store within its limits needs one. */
export const MAX_BACKUP_BYTES = constants.MAX_STRING_LENGTH;

export const BACKUP_FORMAT = "oru-desktop-content-backup/6";

const FORMATS = [
  "oru-desktop-content-backup/1",
  "oru-desktop-content-backup/2",
  "oru-desktop-content-backup/3",
  "oru-desktop-content-backup/4",
  "oru-desktop-content-backup/5",
  BACKUP_FORMAT,
] as const;

/** In these every revision says what it holds. */
const FORMATS_WITH_REVISION_FORMATS: string[] = FORMATS.slice(2, 5);

const [FIRST_MODEL, ...LATER_MODELS] = [...OLDER_CONTENT_MODELS, CONTENT_MODEL].map((model) =>
  JSON.stringify(model),
);

const revision = z.object({
  id: z.string(),
  revision: wholeFrom(1),
  at: wholeFrom(0),
  source: z.enum(["user", "external"]),
  digest,
  /** In Base64. */
  bytes: z.string(),
  format: z.nullish(z.enum(["page-json", "markdown", "file"])),
});

const receipt = z.object({
  /** An id of the caller's, or one with the name of the operation added. */
  operation: z.string().check(z.regex(/^[A-Za-z0-9_-]{1,200}$/)),
  digest,
  item: z.string(),
});

export type BackupRevision = z.infer<typeof revision>;
export type BackupReceipt = z.infer<typeof receipt>;

const backupFile = z.object({
  format: z.enum(FORMATS),
  model: anyObject,
  /** Of whatever version; only as much as it takes to bring it up to date. */
  state: z.object({
    initialized: z.literal(true),
    page: anyObject,
    pages: z.nullish(z.array(anyObject)),
    items: z.array(anyObject),
  }),
  revisions: z.array(revision),
  receipts: z.array(receipt),
});

type BackupFile = z.infer<typeof backupFile>;

const isBackupFile = accepts(backupFile);

function isKnownModel({ format, model }: BackupFile): boolean {
  const text = JSON.stringify(model);
  return LATER_MODELS.includes(text) || (format === FORMATS[0] && text === FIRST_MODEL);
}

const hasItsFormats = ({ format, revisions }: BackupFile): boolean =>
  !FORMATS_WITH_REVISION_FORMATS.includes(format) || revisions.every((entry) => entry.format);

export function parseBackup(text: string): BackupFile {
  const file = parseJson(text);
  if (isBackupFile(file) && isKnownModel(file) && hasItsFormats(file)) return file;
  throw new WorkspaceContentError("invalid");
}
