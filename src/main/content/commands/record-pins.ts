/*
 * Keeps the pinned records in the store's state, in the order of pinning, and replaces an earlier
 * pin of the same record instead of adding a second.
 */
import { refuseUnless } from "@main/content/content-error";
import type { StoreContext } from "@main/content/store/store-context";
import { transaction } from "@main/content/store/transaction";
import { type RecordPin, validRecordPins } from "@shared/content/record-pins";
import { zolIdentity } from "@shared/content/workspace-references";

/** Pins a record, or takes its pin away. A record pinned again moves to the end. */
export function pinRecord(store: StoreContext, pin: RecordPin, pinned: boolean): void {
  refuseUnless(validRecordPins([pin]) && typeof pinned === "boolean", "invalid");
  transaction(store, "pin-record", (state) => {
    const identity = zolIdentity(pin.reference);
    const others = state.recordPins.filter(({ reference }) => zolIdentity(reference) !== identity);
    // Cloned, so that later changes to the caller's object don't reach the state.
    state.recordPins = pinned ? [...others, structuredClone(pin)] : others;
    // Checked on the finished list, because a valid pin may still be one too many.
    refuseUnless(validRecordPins(state.recordPins), "limit");
  });
}
