import { isObject, isString } from "@shared/util/guards";

// The application names a record by `recordId` where it reads records, and by `itemId` where pages and files are named, too.
// An agent sees the first form only, which is the one that its tools take.

const isRecord = (value: unknown) => isObject(value) && value.authority === "zol";

function withRecordId(value: unknown): unknown {
  if (!isObject(value) || !isRecord(value) || !isString(value.itemId)) return value;
  const { itemId, targetKind, blockId, revision, ...record } = value;
  return { ...record, recordId: itemId };
}

/** An answer of the application, for the agent. What isn't JSON stays as it is. */
export function forAgent(answer: string): string {
  try {
    return JSON.stringify(JSON.parse(answer, (_key, value) => withRecordId(value)));
  } catch {
    return answer;
  }
}

/**
 * Something that the agent rests on, named as pages and files are. The application checks it: the schemas would be too much to
 * load into each engine.
 */
export function asSource(value: unknown): unknown {
  if (!isObject(value) || !isRecord(value) || !isString(value.recordId)) return value;
  const { recordId, ...record } = value;
  return { ...record, itemId: recordId, targetKind: "record", blockId: "", revision: 0 };
}
