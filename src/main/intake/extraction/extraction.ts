import type { IntakeFile } from "@shared/intake/file-intake";

/** What was read out of one document. */
export interface ExtractedDocument {
  text: string;
  /** Some of the document was not read. */
  partial: boolean;
  /** Of an e-mail. */
  attachments: IntakeFile[];
  /** A PDF's first page: a PNG in Base64. */
  preview?: string;
}

export interface DocumentInput {
  name: string;
  bytes: Uint8Array;
}

/** The one message of the thread that reads a document. */
export type ExtractionReply = { result: ExtractedDocument } | { error: "unreadable" };

/** No image or page with more pixels is drawn or recognised. */
export const MAX_PIXELS = 16_000_000;

/** Of the thread that reads a document, and of the one that recognises text in pictures. */
export const THREAD_LIMITS = { maxOldGenerationSizeMb: 256 };
