import type { CommsDatabase } from "./comms-database";
import { readCoverage } from "./index-status";
import { readMessageRows } from "./message-rows";

const LIMIT = 100;

/** The newest messages whose text or chat name holds the query as it was typed, in any letter case. */
export function readSearch(db: CommsDatabase, query: string) {
  const found = db.all<{ id: string }>(
    `SELECT id FROM messages
     WHERE instr(lower_case(coalesce(text, '') || ' ' || coalesce(chat_name, '')), ?) > 0
     ORDER BY at DESC LIMIT ?`,
    query.toLowerCase(),
    LIMIT + 1,
  );
  return {
    schema_version: 2 as const,
    operation: "indexed_search",
    query,
    items: readMessageRows(
      db,
      found.slice(0, LIMIT).map(({ id }) => id),
    ),
    truncated: found.length > LIMIT,
    coverage: readCoverage(db),
  };
}
