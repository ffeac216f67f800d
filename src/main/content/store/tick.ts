import { nextReading } from "@main/content/commands/widget";
import { emptyLogLeft } from "./database";
import { migrationArchive } from "./migration-archive";
import { scan } from "./outside-edits";
import { noteFindings, readState } from "./state";
import type { StoreContext } from "./store-context";

/** The regular look at a store: outside edits, as `scan` finds them, and a due status widget. Answers whether anything changed. */
export function tick(store: StoreContext, ids?: ReadonlySet<string>): boolean {
  if (store.closed || !store.db || store.proposalBatch) return false;
  const before = readState(store);
  if (!before.initialized) return false;
  emptyLogLeft(store.db);
  scan(store, ids);
  const { widget } = before;
  const isDue = widget?.enabled && widget.nextAt !== null && widget.nextAt <= store.now();
  if (isDue && !migrationArchive(store)) noteFindings(store, { widget: nextReading(widget, store.now()) });
  return readState(store) !== before;
}
