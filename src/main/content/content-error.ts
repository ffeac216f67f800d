export type ContentErrorCode =
  | "invalid"
  | "missing"
  | "conflict"
  | "limit"
  | "storage"
  | "path"
  | "model"
  | "access-removed"
  | "trashed"
  | "unsupported";

/** A refusal of a content store; the message is the code. */
export class WorkspaceContentError extends Error {
  constructor(readonly code: ContentErrorCode) {
    super(code);
    this.name = "WorkspaceContentError";
  }
}
