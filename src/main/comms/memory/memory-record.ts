import { sha256 } from "@main/util/digest";

/** What the service takes. */
export const MAX_PUSHED_RECORDS = 100;

/** One memory on its way to the assistant. */
export interface CommsMemoryRecord {
  value: string;
  kind?: string;
  /** Where it comes from. */
  evidence?: string;
  /** The service keeps one memory for each key, however often it arrives. */
  idempotencyKey: string;
}

export const contentHash = (parts: string[]): string => sha256(JSON.stringify(parts));
