/*
 * Reads the proposals that wait for the owner: links of messages to groups, new groups, and links
 * of recordings. The first two are defined once as SQL fragments, shared by the count and the list
 * so that both select by the same conditions. Links of recordings are listed but not counted here.
 */
import type { CommsDatabase } from "./comms-database";
import { PROPOSED_MEMO_LINKS } from "./memos";
import { ANY_POLICY, POLICY } from "./message-rows";
import { storedList } from "./stored-json";

type Stored = Record<string, unknown> & { evidence: unknown };

/**
 * Begins after FROM and ends inside WHERE, so callers can add an ORDER BY. The equal hashes drop
 * proposals made from an earlier content of the message; the last two conditions drop those
 * already linked or rejected.
 */
const PROPOSED_LINKS = `group_suggestions AS p JOIN groups AS g ON g.id = p.group_id
    JOIN messages AS m ON m.id = p.message_id AND m.hash = p.hash
  WHERE p.state = 'pending' AND p.policy IN (${ANY_POLICY})
    AND NOT EXISTS (SELECT 1 FROM links AS l WHERE l.message_id = p.message_id AND l.group_id = p.group_id)
    AND NOT EXISTS (SELECT 1 FROM rejections AS r WHERE r.message_id = p.message_id AND r.group_id = p.group_id)`;

const PROPOSED_GROUPS = `group_candidates AS p JOIN messages AS m ON m.id = p.message_id AND m.hash = p.hash
  WHERE p.state = 'pending'`;

const withEvidence = (row: Stored) => ({ ...row, evidence: storedList(row.evidence) });

/** How many links of messages, and new groups, wait for the owner. */
export function countTopicReviews(db: CommsDatabase): number {
  const sql = `SELECT (SELECT count(*) FROM ${PROPOSED_LINKS}) + (SELECT count(*) FROM ${PROPOSED_GROUPS}) AS count`;
  return db.get<{ count: number }>(sql)?.count ?? 0;
}

/** What the classification proposes for the owner to accept or reject, newest first. */
export function readReviews(db: CommsDatabase, limit = 100) {
  // Columns, source and time enter the SQL as text and must be constants, never input. The limit
  // is bound, and holds for each of the three lists separately.
  const newest = (columns: string, from: string, time: string) =>
    db.all<Stored>(`SELECT p.*, ${columns} FROM ${from} ORDER BY ${time} DESC LIMIT ?`, limit);
  return {
    schema_version: 2 as const,
    operation: "group_review",
    items: newest("g.name, g.kind, m.at, m.chat_name, m.channel", PROPOSED_LINKS, "m.at").map((row) => ({
      ...withEvidence(row),
      legacy_evidence: row.policy !== POLICY,
    })),
    candidates: newest("m.at, m.chat_name, m.channel", PROPOSED_GROUPS, "m.at").map(withEvidence),
    recordings: newest(
      "g.name, g.kind, r.recorded_at AS at, r.apple_title",
      PROPOSED_MEMO_LINKS,
      "r.recorded_at",
    ).map((row) => ({ ...withEvidence(row), source_type: "voice_memo" })),
  };
}
