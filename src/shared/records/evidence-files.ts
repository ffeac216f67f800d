import { accepts, boundedList, boundedText, digest } from "@shared/util/shapes";
import * as z from "zod/mini";
import { referenceOf } from "./record-reference";

const MIB = 1024 * 1024;

export const EVIDENCE_LIMITS = {
  count: 5,
  /** Bytes of one file. */
  file: 5 * MIB,
  /** Bytes of all files of one action. */
  total: 10 * MIB,
  /** Characters of the JSON text of an action with files. */
  json: 15 * MIB,
};

export const EVIDENCE_EXTENSIONS = ["pdf", "png", "jpg", "jpeg", "webp", "txt", "eml"];

const MAX_STORED_BYTES = 20 * MIB;

function hasKnownExtension(name: string): boolean {
  return EVIDENCE_EXTENSIONS.includes(name.slice(name.lastIndexOf(".") + 1).toLowerCase());
}

function decodedSize(base64: string): number {
  const padding = base64.endsWith("==") ? 2 : base64.endsWith("=") ? 1 : 0;
  return (base64.length / 4) * 3 - padding;
}

const upload = z.strictObject({
  name: boundedText(180).check(
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what a name may not hold
    z.regex(/^[^/\\\u0000-\u001f\u007f]*$/),
    z.regex(/\S/),
    z.refine(hasKnownExtension),
  ),
  contentBase64: z.string().check(
    z.refine((text) => text.length % 4 === 0 && decodedSize(text) <= EVIDENCE_LIMITS.file),
    z.regex(/^[A-Za-z0-9+/]+={0,2}$/),
  ),
});

/** A file sent with an action as its evidence. */
export type EvidenceUpload = z.infer<typeof upload>;

const uploads = boundedList(upload, EVIDENCE_LIMITS.count).check(
  z.refine((files) => {
    const total = files.reduce((sum, { contentBase64 }) => sum + decodedSize(contentBase64), 0);
    return total <= EVIDENCE_LIMITS.total;
  }),
);

export const validEvidenceUploads = accepts(uploads);

export const evidenceAttachment = z.object({
  reference: referenceOf("file"),
  name: boundedText(180, 1),
  mime: boundedText(100),
  size: z.int().check(z.minimum(1), z.maximum(MAX_STORED_BYTES)),
  digest,
});

/** Evidence that the record service has stored. */
export type EvidenceAttachment = z.infer<typeof evidenceAttachment>;
