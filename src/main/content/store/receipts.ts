import { database, type StoreContext } from "./store-context";

/** What a finished operation leaves, so that the same request sent again changes nothing. */
export interface Receipt {
  digest: string;
  /** The id that the operation made or touched. */
  item: string;
}

export const receiptFor = (store: StoreContext, operation: string): Receipt | undefined =>
  database(store)
    .prepare<[string], Receipt>("SELECT digest, item FROM receipts WHERE operation = ?")
    .get(operation);

export function writeReceipt(store: StoreContext, operation: string, digest: string, item: string): void {
  database(store)
    .prepare("INSERT INTO receipts (operation, digest, item) VALUES (?, ?, ?)")
    .run(operation, digest, item);
}
