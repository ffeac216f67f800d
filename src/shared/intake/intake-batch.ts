import type { FileCategory } from "@shared/content/content-model";
import type { ZolReference } from "@shared/content/workspace-references";
import type { DocumentSave, ZolDocument } from "@shared/records/zol-record";
import type { IntakeDestination, IntakeItemEdit } from "./file-intake";

/**
 * "queued": waits to be read. "review": waits for the user's decisions. "failed": needs the user, as `error` tells.
 */
export type IntakeStatus = "queued" | "reading" | "review" | "saving" | "saved" | "failed";

/** "partial": some of the text, or an attachment, is missing. */
type ExtractionState = "pending" | "ready" | "partial" | "failed";

/**
 * Sent again unchanged until it has succeeded, or was refused for good. The bytes, which the store keeps by themselves,
 * join it on its way.
 */
export interface IntakeSaveRequest extends DocumentSave {
  category: FileCategory;
}

/** What the judgment service thinks of a document. */
export interface IntakeSuggestion {
  model: string;
  /** From 0 to 1, of the destination. */
  confidence: number;
  /** The piece of the text that speaks for the destination, or "". */
  evidence: string;
}

/** A filed document: a record, or a file of a content store. */
export type SavedDocument = ({ reference: ZolReference } | { localId: string }) & {
  /** "ready" once it can be found by its text. */
  indexState?: string;
};

/** One document on its way. */
export interface IntakeItem {
  id: string;
  /** What it is filed as. */
  name: string;
  originalName: string;
  /** SHA-256 of the original. */
  digest: string;
  size: number;
  /** Empty when it is no kind of document that can be read; then it can only be skipped. */
  mime: string;
  category: FileCategory;
  /** The user has changed it, and no suggestion does any more. Earlier versions didn't note that. */
  categoryChosen?: boolean;
  status: IntakeStatus;
  extraction: ExtractionState;
  text: string;
  /** Pieces of the text that may tell where it belongs. */
  fields: string[];
  /** A picture of a PDF's first page: a PNG in Base64. */
  preview?: string;
  destination: IntakeDestination | null;
  links: IntakeDestination[];
  skipped: boolean;
  /** Set on the attachments of e-mails. */
  optional?: true;
  /** The e-mail that it was attached to. */
  parentId?: string;
  /** The user has given it another place than its e-mail. Only the page that reviews it knows. */
  isApart?: boolean;
  /** An equal document among the records. */
  duplicate: ZolDocument | null;
  /** An equal file in the store of its destination. */
  privateDuplicateId?: string;
  reuse: boolean;
  /** "invalid-file", "unreadable", "ai-unavailable", or the code of a filing that failed. */
  error?: string;
  suggestion?: IntakeSuggestion;
  /** As long as it stands, or `privateRequest`, the item can neither be edited nor skipped. */
  request?: IntakeSaveRequest;
  /** The decisions as they stood when filing on a page began. */
  privateRequest?: IntakeItemEdit;
  saved?: SavedDocument;
}

/** Documents that were handed in together. It is analysed, reviewed and saved as one, and kept for good. */
export interface IntakeBatch {
  id: string;
  workspaceId: string;
  createdAt: number;
  /** Rises with every change. Review and save name the one that the user saw. */
  revision: number;
  /** Whether the judgment service is asked. */
  ai: boolean;
  /** It is being analysed or saved. */
  active: boolean;
  /** It waits for the user to resume it. */
  paused: boolean;
  /** The hosted content store that the batch belongs to. */
  owner?: string;
  connection: string;
  items: IntakeItem[];
}
