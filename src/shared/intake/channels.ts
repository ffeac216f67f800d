import type { ContentItem } from "@shared/content/types";
import type { ContentReference, ZolReference } from "@shared/content/workspace-references";
import { answered } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { ZolDocument } from "@shared/records/zol-record";
import type { IntakeDestination, IntakeFile, IntakeItemEdit } from "./file-intake";
import type { IntakeBatch } from "./intake-batch";

export interface IntakeStart {
  /** Without them, the user picks files in a dialog of the system. */
  files?: IntakeFile[];
  destination?: IntakeDestination | null;
  /** Whether the judgment service is asked; it is unless this says otherwise. */
  ai?: boolean;
}

export interface IntakeReview {
  id: string;
  revision: number;
  /** One for each item of the batch. */
  items: IntakeItemEdit[];
  ai?: boolean;
}

/** Names a filed document: a record, or a file of a content store. */
export type ReindexInput =
  { reference: ZolReference } | { localId: string; visibility?: "agency" | "personal" };

export interface DocumentQuery {
  search?: string;
  digest?: string;
  /** Only those filed on this record. */
  context?: ZolReference | null;
  offset?: number;
  limit?: number;
}

/** A file of the store that a hosted workspace shares, with the beginning of its text. */
export interface PageFile extends ContentItem {
  reference: ContentReference;
  excerpt: string;
  /** Where it lies, if another file is called alike. */
  place: string;
}

/** The id by which the application knows the workspace, which must be the active one. */
const id = answered<string>();
const batchId = answered<string>();
const searchText = answered<string>();

export const intakeChannels = {
  /** Has the text of a filed document read or kept again, so that it can be found. */
  reindex: request("intake:reindex", id, answered<ReindexInput>()).returns<IpcResult<null>>(),
  /** Null when the user cancels the dialog. */
  start: request("intake:start", id, answered<IntakeStart>()).returns<IpcResult<IntakeBatch | null>>(),
  /** The batches that are not finished, newest first. */
  pending: request("intake:pending", id).returns<IpcResult<IntakeBatch[]>>(),
  read: request("intake:read", id, batchId).returns<IpcResult<IntakeBatch>>(),
  resume: request("intake:resume", id, answered<{ id: string; ai: boolean }>()).returns<
    IpcResult<IntakeBatch>
  >(),
  pause: request("intake:pause", id, batchId).returns<IpcResult<IntakeBatch>>(),
  review: request("intake:review", id, answered<IntakeReview>()).returns<IpcResult<IntakeBatch>>(),
  /** Files what isn't skipped. What could not be filed says so itself, in `error`. */
  save: request("intake:save", id, answered<{ id: string; revision: number }>()).returns<
    IpcResult<IntakeBatch>
  >(),
  /** Where documents can be filed. */
  candidates: request("intake:candidates", id, answered<string | undefined>()).returns<
    IpcResult<IntakeDestination[]>
  >(),
  /** The original of a document. */
  preview: request("intake:preview", id, answered<{ id: string; itemId: string }>()).returns<
    IpcResult<{ mime: string; contentBase64: string }>
  >(),
  /** The files among the records. */
  documents: request("intake:documents", id, answered<DocumentQuery>()).returns<
    IpcResult<{ items: ZolDocument[]; total: number }>
  >(),
  document: request("intake:document", id, answered<string>()).returns<IpcResult<ZolDocument>>(),
  pageFiles: request("intake:pageFiles", id, searchText).returns<IpcResult<PageFile[]>>(),
  /** The ids of the private files that contain all words. */
  privateSearch: request("intake:privateSearch", id, searchText).returns<IpcResult<string[]>>(),
  /** A batch of the workspace changed. */
  onChanged: event("intake:changed").carries<string>(),
};
