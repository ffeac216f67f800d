import { WorkspaceContentError } from "@main/content/content-error";
import { receiptFor, writeReceipt } from "@main/content/store/receipts";
import type { StoreContext } from "@main/content/store/store-context";
import { sha256 } from "@main/util/digest";

/** Something that a caller may ask for again after a lost answer, and that happens once. */
interface Operation {
  name: string;
  /** What was asked for, as received: with its keys in the sender's order, and those that no check knows. */
  input: string;
}

/** True when it was already done with the same input; another input under its name is refused. */
export function isRepeated(store: StoreContext, { name, input }: Operation): boolean {
  const receipt = receiptFor(store, name);
  if (receipt && receipt.digest !== sha256(input)) throw new WorkspaceContentError("conflict");
  return receipt !== undefined;
}

export function completeOperation(store: StoreContext, { name, input }: Operation, item: string): void {
  writeReceipt(store, name, sha256(input), item);
}
