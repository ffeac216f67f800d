import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { isString } from "@shared/util/guards";
import type { IntakeStore } from "./database";

const MAX_ID_LENGTH = 100;

const isDone = ({ skipped, status, saved }: IntakeItem): boolean =>
  skipped || (status === "saved" && saved?.indexState === "ready");

/** Nothing is to be done with it any more, not even at the next start. */
export const isFinished = ({ active, items }: IntakeBatch): boolean => !active && items.every(isDone);

export function readBatch({ db }: IntakeStore, id: unknown): IntakeBatch {
  ensure(isString(id) && id.length <= MAX_ID_LENGTH);
  const data = db.prepare<[string], string>("SELECT data FROM batches WHERE id = ?").pluck().get(id);
  if (data === undefined) throw new ZolReadError("unavailable");
  return JSON.parse(data);
}

/** Every stored change of a batch. */
export function writeBatch({ db, left }: IntakeStore, batch: IntakeBatch): void {
  left.delete(batch.id);
  batch.revision += 1;
  db.prepare("INSERT OR REPLACE INTO batches (id, data) VALUES (?, ?)").run(batch.id, JSON.stringify(batch));
  const noted = isFinished(batch)
    ? "INSERT OR IGNORE INTO finished_batches (id) VALUES (?)"
    : "DELETE FROM finished_batches WHERE id = ?";
  db.prepare(noted).run(batch.id);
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
  return batch;
}

/** The finished ones are kept for good and may be large: nobody has to read them to find the others. */
export const unfinishedIds = ({ db, left }: IntakeStore): string[] =>
  db
    .prepare<[], string>("SELECT id FROM batches WHERE id NOT IN (SELECT id FROM finished_batches)")
    .pluck()
    .all()
    .filter((id) => !left.has(id));

/** Newest first. */
export const unfinishedBatches = (store: IntakeStore): IntakeBatch[] =>
  unfinishedIds(store)
    .map((id) => readBatch(store, id))
    .filter(({ items }) => !items.every(isDone))
    .toSorted((left, right) => right.createdAt - left.createdAt);

export function itemOf({ items }: IntakeBatch, id: unknown): IntakeItem {
  const item = items.find((each) => each.id === id);
  ensure(item !== undefined);
  return item;
}
