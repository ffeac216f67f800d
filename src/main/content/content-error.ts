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
  | "unsupported"
  /** Pages lie in the folder without their database. */
  | "database-lost"
  /** SQLite takes it for none of its own. */
  | "database-damaged"
  /** A picked file is none that a store can be restored from. */
  | "no-backup"
  /** A picked file has more text than a page may have, or is in an encoding that nothing tells. */
  | "page-limit"
  | "no-text"
  /** How the page hears of a `StoreFullError`. */
  | "full"
  /** How it hears of an `OutgrownFileError`, with the path. */
  | `outgrown:${string}`
  /** Another process holds the store. */
  | "busy"
  /** Of hosted stores only. */
  | "offline"
  | "sign-in-again"
  | "resume-required";

/** A refusal of a content store; the message is the code. */
export class WorkspaceContentError extends Error {
  constructor(readonly code: ContentErrorCode) {
    super(code);
    this.name = "WorkspaceContentError";
  }
}

/** The revisions of a store take all the room that they may. */
export class StoreFullError extends WorkspaceContentError {
  constructor() {
    super("limit");
  }
}

/** A plain file has grown beyond what the store takes. Until it is smaller, nothing can be changed. */
export class OutgrownFileError extends WorkspaceContentError {
  constructor(readonly path: string) {
    super("limit");
  }
}

/** What was asked for needs a page that lies in the trash. */
export class TrashedPageError extends WorkspaceContentError {
  constructor(readonly pageId: string) {
    super("trashed");
  }
}

export function refuseUnless(allowed: unknown, code: ContentErrorCode = "invalid"): asserts allowed {
  if (!allowed) throw new WorkspaceContentError(code);
}

/** How a failure is told to the page: a refusal by its code, and whatever else went wrong as "storage". */
export const contentErrorCode = (error: unknown): ContentErrorCode =>
  error instanceof WorkspaceContentError ? error.code : "storage";

const HOSTED_CODES: ContentErrorCode[] = ["offline", "sign-in-again", "access-removed", "resume-required"];

/** Why a hosted store can't be used now, which the user can do something about; undefined for any other failure. */
export function hostedStoreRefusal(error: unknown): ContentErrorCode | undefined {
  const code = contentErrorCode(error);
  return HOSTED_CODES.includes(code) ? code : undefined;
}
