/*
 * Sums up the state of the index: counts of messages, recordings, calls and proposals, and how far
 * each source has been read. The counts come from small query helpers and the rest from the stored
 * checkpoints, which `coverageOf` reduces to a sorted list of sources. `readCoverage` gives that
 * list alone, without running the counts.
 */
import type { CommsDatabase } from "./comms-database";
import { ANY_POLICY, LEGACY_POLICIES, POLICY } from "./message-rows";
import { storedObject } from "./stored-json";

/** How far a source has been read, as the comms tool noted it; a reader checks each part. */
export interface Checkpoint {
  /**
   * The fields are unknown because they come from stored JSON; `coverageOf`, for one, takes
   * `complete` as true only if it is exactly `true`.
   */
  checked_at?: unknown;
  code?: unknown;
  complete?: unknown;
  coverage?: unknown;
  last_successful_at?: unknown;
  activated_at?: unknown;
  last_run?: unknown;
}

type Checkpoints = Record<string, Checkpoint>;
/**
 * Follows from what `readIndexStatus` returns, so a change to that object changes this type for
 * its users too.
 */
export type CommsIndexStatus = ReturnType<typeof readIndexStatus>;

/**
 * Keys with other prefixes stay out of the coverage. "calls:apple" passes; a "source_error:" key
 * passes here too, but is listed only while it carries a code.
 */
const COVERED = /^(?:gmail|messages|apple|whatsapp|voice_memos|calls|source_error):/;

/**
 * Table and column are pasted into the SQL as they are, so they must be fixed names as in the
 * calls below. A null value is counted under the key "null".
 */
function countBy(db: CommsDatabase, table: string, column: string): Record<string, number> {
  const rows = db.all<{ value: unknown; count: number }>(
    `SELECT ${column} AS value, count(*) AS count FROM ${table} GROUP BY ${column}`,
  );
  return Object.fromEntries(rows.map(({ value, count }) => [String(value), count]));
}

const count = (db: CommsDatabase, rows: string): number =>
  db.get<{ count: number }>(`SELECT count(*) AS count FROM ${rows}`)?.count ?? 0;

/**
 * The groups of `countBy` don't overlap, so their sum is the row count of the table: 3 and 4 give
 * 7.
 */
const total = (counts: Record<string, number>): number =>
  Object.values(counts).reduce((sum, each) => sum + each, 0);

/** Messages that have yet to be classified as they now are, under today's policy. */
export const countUnclassified = (db: CommsDatabase): number =>
  count(
    db,
    `messages AS m LEFT JOIN suggestions AS s ON s.message_id = m.id
     WHERE m.content_scope <> 'source_deleted'
       AND (s.message_id IS NULL OR s.hash <> m.hash OR s.policy <> '${POLICY}')`,
  );

function readCheckpoints(db: CommsDatabase): Checkpoints {
  const checkpoints: Checkpoints = {};
  for (const { key, value } of db.all<{ key: string; value: unknown }>(
    "SELECT key, value FROM checkpoints",
  )) {
    const checkpoint = storedObject(value);
    // A value that doesn't yield an object is left out, so its source counts as having no
    // checkpoint.
    if (!checkpoint) continue;
    // Keeps the list of baseline ids out of the status, which passes the checkpoints on whole.
    if (key === "voice_memos:local") delete checkpoint.baseline_ids;
    checkpoints[key] = checkpoint;
  }
  return checkpoints;
}

export function readIndexStatus(db: CommsDatabase) {
  // The hash must match too, so a suggestion made for an earlier state of a message isn't counted.
  const current = "suggestions AS s JOIN messages AS m ON m.id = s.message_id AND m.hash = s.hash";
  // Makes a quoted list for `IN (...)`: policies a and b become 'a', 'b'.
  const legacy = LEGACY_POLICIES.map((policy) => `'${policy}'`).join(", ");
  const checkpoints = readCheckpoints(db);
  const memos = countBy(db, "memo_recordings", "status");
  const calls = countBy(db, "call_events", "source");
  const memoSource = checkpoints["voice_memos:local"];
  return {
    path: db.indexPath,
    messages: countBy(db, "messages", "channel"),
    unclassified: countUnclassified(db),
    pending_reviews: count(db, `${current} WHERE s.review_state = 'pending' AND s.policy IN (${ANY_POLICY})`),
    legacy_proposals: count(db, `${current} WHERE s.policy IN (${legacy})`),
    groups: count(db, "groups"),
    checkpoints,
    voice_memos: {
      indexed: total(memos),
      by_status: memos,
      activated_at: memoSource?.activated_at ?? null,
      checked_at: memoSource?.checked_at ?? null,
      error: checkpoints["source_error:voice_memos"]?.code ?? null,
    },
    calls: {
      indexed: total(calls),
      by_source: calls,
      apple_checked_at: checkpoints["calls:apple"]?.checked_at ?? null,
      whatsapp_checked_at: checkpoints["calls:whatsapp"]?.checked_at ?? null,
    },
  };
}

/** How complete each source is, for whoever shows what was found in it. */
export const coverageOf = ({ checkpoints }: Pick<CommsIndexStatus, "checkpoints">) =>
  Object.entries(checkpoints)
    .filter(([key, { code }]) => COVERED.test(key) && (!key.startsWith("source_error:") || code))
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([source, { checked_at, complete, coverage, code }]) => ({
      source,
      checked_at: checked_at ?? null,
      complete: complete === true,
      coverage: coverage ?? null,
      error: code ?? null,
    }));

/**
 * Passes just the checkpoints, the one part of the status that `coverageOf` needs.
 */
export const readCoverage = (db: CommsDatabase) => coverageOf({ checkpoints: readCheckpoints(db) });
