import { refreshWidget } from "@main/content/commands/widget";
import { migrationArchive } from "./migration-archive";
import { scan } from "./outside-edits";
import { readState } from "./state";
import type { StoreContext } from "./store-context";

/** The regular look at a store: outside edits and a due status widget. Answers whether anything changed. */
export function tick(store: StoreContext): boolean {
  if (store.closed || !store.db || store.proposalBatch) return false;
  const { revision, widget } = readState(store);
  scan(store);
  const isDue = widget?.enabled && widget.nextAt !== null && widget.nextAt <= store.now();
  if (isDue && !migrationArchive(store)) refreshWidget(store);
  return readState(store).revision !== revision;
}
