import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolCreateInput } from "./zol-create";
import type { CreateFlowInput, FlowDraft } from "./zol-create-flow";
import type { EditInput, OperationInput } from "./zol-operations";
import type { ZolRecord } from "./zol-record";

/** A write whose outcome is open. Only the very same input, request id included, settles it. */
export type PendingOperation =
  { kind: "edit"; input: EditInput } | { kind: "operation"; input: OperationInput };

export interface PendingCreation {
  input: ZolCreateInput;
  /** Set once the record exists, and only its pages are missing. */
  reference?: ZolReference;
}

export interface CreatedRecord {
  record: ZolRecord;
  /** Null when records of its entity get no page by themselves. */
  pageId: string | null;
}

/** The creation flows of a workspace that the user has begun. */
export interface CreationFlowState {
  /** Names the connection; sent back with every change, which is refused once the connection is another. */
  scope: string;
  /** Newest first, like the deleted ones. */
  drafts: FlowDraft[];
  deleted: FlowDraft[];
  /** Submitted and not finished; `saved` when the records exist, and only pages are missing. */
  pending: { input: CreateFlowInput; saved: boolean }[];
}

export interface CreatedFlow extends CreatedRecord {
  /** "retry" when the same input must be submitted again for the missing pages. */
  pageSetup: "complete" | "retry";
  /** What the user has to see to before that, if it is known. */
  pageError?: string;
  /** The page that has to be restored first. */
  trashedPageId?: string | undefined;
}
