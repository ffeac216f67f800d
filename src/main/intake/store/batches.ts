import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { isString } from "@shared/util/guards";
import type { IntakeStore } from "./database";

const MAX_ID_LENGTH = 100;

const isFinished = ({ skipped, status, saved }: IntakeItem): boolean =>
  skipped || (status === "saved" && saved?.indexState === "ready");

function findBatch({ db }: IntakeStore, id: string): IntakeBatch | undefined {
  const data = db.prepare<[string], string>("SELECT data FROM batches WHERE id = ?").pluck().get(id);
  return data === undefined ? undefined : JSON.parse(data);
}

export function readBatch(store: IntakeStore, id: unknown): IntakeBatch {
  ensure(isString(id) && id.length <= MAX_ID_LENGTH);
  const batch = findBatch(store, id);
  if (!batch) throw new ZolReadError("unavailable");
  return batch;
}

/** Every stored change of a batch. */
export function writeBatch({ db, unfinished }: IntakeStore, batch: IntakeBatch): void {
  batch.revision += 1;
  db.prepare("INSERT OR REPLACE INTO batches (id, data) VALUES (?, ?)").run(batch.id, JSON.stringify(batch));
  noteProgress(unfinished, batch);
}

export function noteProgress(unfinished: Set<string>, { id, items }: IntakeBatch): void {
  if (items.every(isFinished)) unfinished.delete(id);
  else unfinished.add(id);
}

/** Stores what `change` makes of a batch, unless that fails. */
export function changeBatch(
  store: IntakeStore,
  id: unknown,
  change: (batch: IntakeBatch) => void,
): IntakeBatch {
  const batch = readBatch(store, id);
  change(batch);
  writeBatch(store, batch);
  return shown(batch);
}

/** What leaves this thread: without the bytes, which may be a hundred megabytes, of requests. */
export function shown(batch: IntakeBatch): IntakeBatch {
  const items = batch.items.map((item) => {
    if (!item.request) return item;
    const { contentBase64, ...request } = item.request;
    return { ...item, request };
  });
  return { ...batch, items };
}

/** Newest first. */
export const unfinishedBatches = (store: IntakeStore): IntakeBatch[] =>
  // A batch whose first write failed is none.
  Array.from(store.unfinished)
    .flatMap((id) => findBatch(store, id) ?? [])
    .map(shown)
    .toSorted((left, right) => right.createdAt - left.createdAt);

export function itemOf({ items }: IntakeBatch, id: unknown): IntakeItem {
  const item = items.find((each) => each.id === id);
  ensure(item !== undefined);
  return item;
}
