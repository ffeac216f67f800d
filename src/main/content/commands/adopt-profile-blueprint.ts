/*
 * Plans a replacement for a profile page and publishes it together with the views that it needs.
 * `scan` runs before the state is read, so the plan starts from what the scan leaves behind.
 * Without a plan, or with a link to one of the page's blocks, nothing is published and the answer
 * is false. A page that changes after the planning is a conflict instead, which throws.
 */
import { refuseUnless } from "@main/content/content-error";
import { storeId } from "@main/content/plans/page-plan";
import { pristineProfileBlueprint } from "@main/content/plans/pristine-profile-blueprint";
import { scan } from "@main/content/store/outside-edits";
import { pageFile } from "@main/content/store/page-files";
import { publish } from "@main/content/store/publish";
import { referencesTo } from "@main/content/store/reference-index";
import { readState } from "@main/content/store/state";
import type { StoreContext } from "@main/content/store/store-context";
import { tick } from "@main/content/store/tick";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { applyPageChange } from "./edit";
import { addViews } from "./view-commands";

/** Gives an untouched client or person page the form that the blueprint has for it. Answers whether it did. */
export function adoptPristineProfileBlueprint(
  store: StoreContext,
  model: ZolModel,
  record: ZolRecord,
): boolean {
  scan(store);
  const repair = pristineProfileBlueprint(readState(store), model, record, store.now());
  if (!repair || isLinkedByBlock(store, repair.previous.id)) return false;
  const { previous, replacement, views } = repair;
  publish(store, "adopt-profile-blueprint", (state) => {
    const current = state.pages.find(({ id }) => id === previous.id);
    // The plan was made outside this transaction, so the page must still be at the revision it was
    // made for; otherwise a newer edit would be overwritten.
    refuseUnless(current?.fileState === "ready" && current.revision === previous.revision, "conflict");
    addViews(state, views);
    applyPageChange({ store, state, pages: [], files: [] }, { before: current, after: replacement });
    return [pageFile(store, previous, replacement)];
  });
  tick(store);
  return true;
}

/** The repair replaces the page's blocks, and a link to one of them follows the current revision. */
function isLinkedByBlock(store: StoreContext, itemId: string): boolean {
  const target = {
    authority: "workspace-content",
    workspaceId: storeId(readState(store)),
    itemId,
    targetKind: "page",
    blockId: "",
    revision: 0,
  } as const;
  // Links to the page as a whole survive the exchange. A link pinned to a revision, say 4, doesn't
  // follow the current page and doesn't count either.
  return referencesTo(store, target).some(
    ({ target: { blockId, revision } }) => blockId !== "" && revision === 0,
  );
}
