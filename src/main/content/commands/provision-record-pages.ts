import { WorkspaceContentError } from "@main/content/content-error";
import { recordPagePlan } from "@main/content/plans/record-page-plan";
import { initialize } from "@main/content/store/initialize";
import { pageBytes, pagePath } from "@main/content/store/page-files";
import { type Receipt, writeReceipt } from "@main/content/store/receipts";
import { readState } from "@main/content/store/state";
import { database, type StoreContext } from "@main/content/store/store-context";
import { readStoreFile, writeStoreFile } from "@main/content/store/store-files";
import { tick } from "@main/content/store/tick";
import { transaction } from "@main/content/store/transaction";
import { sha256 } from "@main/util/digest";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { applyPageChange, refuseTooManyPages } from "./edit";
import { addViews } from "./view-commands";

/** Makes the page of a record, with what belongs around it, unless it has one. Returns the page's id. */
export function provisionRecordPages(store: StoreContext, model: ZolModel, record: ZolRecord): string {
  if (!readState(store).initialized) initialize(store, "blank");
  let pageId = "";
  transaction(store, "provision-record-pages", (state) => {
    const plan = recordPagePlan(state, model, record, store.now());
    pageId = plan.pageId;
    refuseTooManyPages(state, plan.pages.length);
    addViews(state, plan.views);
    const edit = { store, state, pages: [], files: [] };
    for (const page of plan.pages) {
      applyPageChange(edit, { before: null, after: page });
      writeReceipt(store, `publish-${page.id}`, sha256(pageBytes(page)), page.id);
    }
  });
  publishProvisionedPages(store);
  tick(store);
  return pageId;
}

/**
 * Writes the plain files of provisioned pages, also those that an earlier call did not come to. Each is named by a
 * receipt until its file is there.
 */
function publishProvisionedPages(store: StoreContext): void {
  const db = database(store);
  const pending = db.prepare<[], Receipt>(
    "SELECT digest, item FROM receipts WHERE operation = 'publish-' || item",
  );
  const settle = db.prepare("DELETE FROM receipts WHERE operation = 'publish-' || ?");
  const { pages } = readState(store);
  for (const { digest, item } of pending.all()) {
    const page = pages.find(({ id }) => id === item);
    if (!page) throw new WorkspaceContentError("missing");
    const bytes = pageBytes(page);
    // A page that was changed or put into the trash since then was published with that change.
    if (!page.trashRootId && sha256(bytes) === digest) {
      const path = pagePath(pages, item);
      const isThere = readStoreFile(store, path)?.digest === digest;
      if (!isThere && !writeStoreFile(store, path, bytes, null)) throw new WorkspaceContentError("conflict");
    }
    settle.run(item);
  }
}
