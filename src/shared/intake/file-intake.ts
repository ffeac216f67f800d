// What every stage of file intake holds to, so that the page refuses early what the host would refuse later.
import { localId } from "@shared/content/content-id";
import { FILE_CATEGORIES } from "@shared/content/content-model";
import { zolReference } from "@shared/content/workspace-references";
import { accepts, boundedList, boundedText } from "@shared/util/shapes";
import * as z from "zod/mini";

const MIB = 1_048_576;

export const INTAKE_LIMITS = {
  /** In one batch, in one native pick, and taken out of one e-mail. */
  files: 20,
  /** Bytes of one file. */
  file: 20 * MIB,
  /** Bytes of all files of one batch, attachments of e-mails included. */
  batch: 100 * MIB,
  /** Characters of text kept of one document. */
  text: 500_000,
} as const;

/** In the order in which the user reads them. */
export const INTAKE_EXTENSIONS = ["pdf", "png", "jpg", "jpeg", "webp", "docx", "txt", "eml"];

export const MAX_INTAKE_SEARCH_LENGTH = 200;

/** A document as it is handed in. */
export interface IntakeFile {
  name: string;
  /** Standard Base64 with its padding. */
  contentBase64: string;
}

const fileName = z.string().check(
  z.maxLength(180),
  z.refine((name) => name.trim() !== ""),
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is refused.
  z.refine((name) => !/[/\\\x00-\x1f\x7f]/.test(name)),
);

const title = boundedText(1_000);

const destination = z.discriminatedUnion("kind", [
  /** A record, in the state in which the user saw it. */
  z.object({ kind: z.literal("shared"), reference: zolReference, revision: boundedText(200), title }),
  /** "private": a page of the user's own documents. "page": one that the hosted workspace shares. */
  z.object({ kind: z.enum(["private", "page"]), pageId: localId, title }),
]);

/** Where a document is to be filed. */
export type IntakeDestination = z.infer<typeof destination>;
export type RecordDestination = Extract<IntakeDestination, { kind: "shared" }>;
export type PageDestination = Exclude<IntakeDestination, RecordDestination>;

const itemEdit = z.object({
  id: z.string(),
  name: fileName,
  category: z.enum(FILE_CATEGORIES),
  destination: z.nullable(destination),
  links: boundedList(destination, 10),
  skipped: z.boolean(),
  /** The user accepts the equal document that was found, instead of filing a second one. */
  reuse: z.boolean(),
});

/** What the user decided about one document. */
export type IntakeItemEdit = z.infer<typeof itemEdit>;

export const validFileName = accepts(fileName);
export const validIntakeDestination = accepts(destination);
export const validReview = accepts(itemEdit);

export const extensionOf = (name: string): string => name.slice(name.lastIndexOf(".") + 1).toLowerCase();
