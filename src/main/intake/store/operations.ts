import { readBatch, unfinishedBatches } from "./batches";
import type { IntakeStore } from "./database";
import { beginFiling, beginSave, updateItem } from "./filing";
import { pauseBatch, recoverNext, resumeBatch, settleBatch } from "./lifecycle";
import { encodedOriginal, original } from "./originals";
import {
  filedText,
  keepText,
  markIndexed,
  noteUnread,
  searchTexts,
  textOf,
  unreadIds,
} from "./private-texts";
import { beginReading, finishReading } from "./reading";
import { reviewBatch } from "./review";
import { stage, startBatch, takeStaged } from "./staging";

/** What the host asks of a store. Each is one transaction: it does all or nothing, and nothing comes between. */
export const OPERATIONS = {
  stage,
  unstage: (store: IntakeStore, owner: string): void => void takeStaged(store, owner),
  start: startBatch,
  read: readBatch,
  unfinished: unfinishedBatches,
  recoverNext,
  resume: resumeBatch,
  pause: pauseBatch,
  settle: settleBatch,
  beginReading,
  finishReading,
  review: reviewBatch,
  beginSave,
  beginFiling,
  updateItem,
  original,
  encodedOriginal,
  keepText,
  textOf,
  searchTexts,
  filedText,
  markIndexed,
  noteUnread,
  unreadIds,
};

type Operations = typeof OPERATIONS;
export type OperationName = keyof Operations;

type WithoutStore<Args> = Args extends [IntakeStore, ...infer Rest] ? Rest : never;
export type OperationArgs<Name extends OperationName> = WithoutStore<Parameters<Operations[Name]>>;
export type OperationResult<Name extends OperationName> = ReturnType<Operations[Name]>;

export interface StoreRequest {
  id: number;
  /** The database. */
  file: string;
  name: OperationName;
  args: unknown[];
}
