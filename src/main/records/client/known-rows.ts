import { setTimeout as pause } from "node:timers/promises";
import type { QueryReply } from "@shared/records/record-replies";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolRecord } from "@shared/records/zol-record";
import { stringOf } from "@shared/util/loose";
import { searchedText } from "@shared/util/token-search";
import type { ZolClient } from "./zol-client";

const PAGE_SIZE = 100;
/** Of more, only the first page is read. */
const MAX_ROWS = 3_000;
/** Somebody waits for what is asked just now. */
const HEAD_START_MS = 200;
/** Colleagues change records, too. */
const FRESH_MS = 5_000;
const FORGOTTEN_MS = 120_000;

/** What answers a query, as far as it is known. */
export interface KnownRows {
  /** With the text that is looked through. */
  rows: Map<string, { row: ZolRecord; text: string }>;
  areTooMany: boolean;
  /** Since the application's start. */
  readAt: number;
  isFresh(): boolean;
  /** Reads them a moment later, and settles in any case. */
  readAnew(): Promise<void>;
}

interface KeptRows extends KnownRows {
  changes: number;
  end?: NodeJS.Timeout;
}

/** A record points to others by their ids, which nobody looks for. */
function textOf(row: ZolRecord): string {
  const values = Object.entries(row.values).filter(([key]) => !Object.hasOwn(row.references, key));
  return searchedText([readableTripTitle(row), ...values.map(([, value]) => stringOf(value))].join(" "));
}

async function readAll(known: KnownRows, readPage: (offset: number) => Promise<QueryReply>): Promise<void> {
  await pause(Math.max(HEAD_START_MS, known.readAt + FRESH_MS - performance.now()));
  const found: KnownRows["rows"] = new Map();
  let end = 1;
  for (let offset = 0; offset < end; offset += PAGE_SIZE) {
    const { rows, total } = await readPage(offset);
    for (const row of rows) found.set(row.reference.recordId, { row, text: textOf(row) });
    known.rows = new Map([...known.rows, ...found]);
    known.areTooMany = total > MAX_ROWS;
    end = known.areTooMany ? 0 : total;
  }
  known.rows = found;
}

/**
 * Rows to look through, which are kept for a while: whoever types a word asks with each letter. They are read at first
 * sight, and after a change of the application's own, until when the former ones stand.
 */
export function knownRows(
  { generation, changeCount }: ZolClient,
  ask: (workspaceId: string, query: object) => Promise<QueryReply>,
) {
  const kept = new Map<string, KeptRows>();

  function begin(workspaceId: string, query: object, last?: KeptRows): KeptRows {
    const readPage = (offset: number) => ask(workspaceId, { ...query, offset, limit: PAGE_SIZE });
    let reading: Promise<void> | undefined;
    const known: KeptRows = {
      rows: last?.rows ?? new Map(),
      areTooMany: last?.areTooMany ?? false,
      readAt: -Infinity,
      changes: changeCount(workspaceId),
      isFresh: () => performance.now() < known.readAt + FRESH_MS,
      readAnew() {
        reading ??= readAll(known, readPage)
          // What can't be read is left out.
          .catch(() => {})
          .then(() => {
            known.readAt = performance.now();
            reading = undefined;
          });
        return reading;
      },
    };
    void known.readAnew();
    return known;
  }

  return (workspaceId: string, query: object): KnownRows => {
    const key = JSON.stringify([workspaceId, generation(workspaceId), query]);
    const last = kept.get(key);
    clearTimeout(last?.end);
    const known = last?.changes === changeCount(workspaceId) ? last : begin(workspaceId, query, last);
    kept.set(key, known);
    known.end = setTimeout(() => kept.delete(key), FORGOTTEN_MS).unref();
    return known;
  };
}
