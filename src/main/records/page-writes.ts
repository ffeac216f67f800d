import {
  type ContentErrorCode,
  contentErrorCode,
  StoreFullError,
  TrashedPageError,
  WorkspaceContentError,
} from "@main/content/content-error";
import { recordPagePlan } from "@main/content/plans/record-page-plan";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { ZolReadError } from "./zol-read-error";

/** The workspace can't take the pages of a record as things stand. The user can see to that, and try again. */
export class PageRefusal extends ZolReadError {
  constructor(
    code: string,
    /** To be restored first. */
    readonly trashedPageId?: string,
  ) {
    super(code);
  }
}

/** In words of their own, since for records the same codes mean something else. */
const CODES: Partial<Record<ContentErrorCode, string>> = {
  trashed: "page-trashed",
  limit: "page-limit",
  conflict: "page-conflict",
  missing: "page-missing",
};

/** Writes pages that belong to records. */
export async function writePages<Value>(write: () => Value | Promise<Value>): Promise<Value> {
  try {
    return await write();
  } catch (error) {
    if (!(error instanceof WorkspaceContentError)) throw error;
    const code = error instanceof StoreFullError ? "full" : CODES[error.code];
    if (!code) throw error;
    throw new PageRefusal(code, error instanceof TrashedPageError ? error.pageId : undefined);
  }
}

/** Makes the pages that a record starts with; answers the id of its own page. */
export function provisionPages(
  store: WorkspaceContentStore,
  model: ZolModel,
  record: ZolRecord,
  isPartOfCreation?: boolean,
): Promise<string> {
  return writePages(async () => {
    try {
      return await store.provisionRecordPages(model, record, isPartOfCreation);
    } catch (error) {
      // A hosted store doesn't say which page lies in the trash. Planned here, the same pages tell.
      if (store.hosted && contentErrorCode(error) === "trashed") {
        recordPagePlan(await lookAt(store), model, record, Date.now());
      }
      throw error;
    }
  });
}
