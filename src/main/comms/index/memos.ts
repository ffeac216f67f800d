import type { CommsClassification, GroupMembership } from "@shared/comms/index-rows";
import type { CommsDatabase } from "./comms-database";
import { collectLinks, membership, readLinks } from "./group-links";
import type { Lane } from "./message-lanes";
import { storedObject } from "./stored-json";
import { dayOf, workStanding } from "./work-standing";

const MEMO_POLICY = "comms-memo/3";

/** Recordings that need the owner are sought among so many of the newest. */
const MIN_SEARCHED = 1_000;

interface StoredMemo {
  id: string;
  source_id: string;
  status: string;
  recorded_at: string;
  apple_title: string | null;
  transcript: string | null;
  transcript_hash: string | null;
  audio_hash: string | null;
  suggestion: string | null;
  suggestion_hash: string | null;
  suggestion_policy: string | null;
  work_state: string | null;
  until_at: string | null;
}

/** One voice recording; columns that are not named here pass through. */
export interface CommsMemoRow extends Omit<StoredMemo, "suggestion">, GroupMembership {
  suggestion: CommsClassification | null;
  kind: "voice_memo";
  source_command: string;
}

/** Proposed links `p` of recordings `r` to groups `g` that still wait for the owner. */
export const PROPOSED_MEMO_LINKS = `memo_group_suggestions AS p JOIN groups AS g ON g.id = p.group_id
    JOIN memo_recordings AS r ON r.id = p.memo_id AND r.transcript_hash = p.transcript_hash
  WHERE p.state = 'pending' AND p.policy = '${MEMO_POLICY}'
    AND NOT EXISTS (SELECT 1 FROM memo_links AS l WHERE l.memo_id = p.memo_id AND l.group_id = p.group_id)
    AND NOT EXISTS (SELECT 1 FROM memo_rejections AS x WHERE x.memo_id = p.memo_id AND x.group_id = p.group_id)`;

function classificationOf(memo: StoredMemo): CommsClassification | null {
  const counts =
    memo.suggestion_hash !== null &&
    memo.suggestion_hash === memo.transcript_hash &&
    memo.suggestion_policy === MEMO_POLICY;
  return counts ? storedObject(memo.suggestion) : null;
}

/** The newest recordings, or only the one with this id. */
export function readMemoRows(
  db: CommsDatabase,
  { limit = 100, id = null }: { limit?: number; id?: string | null } = {},
): CommsMemoRow[] {
  const memos = db.all<StoredMemo>(
    `SELECT r.*, w.state AS work_state, w.until_at
     FROM memo_recordings AS r LEFT JOIN memo_work_state AS w ON w.memo_id = r.id
     WHERE r.id = coalesce(?, r.id) ORDER BY r.recorded_at DESC LIMIT ?`,
    id,
    limit,
  );
  const linked = readLinks(
    db,
    "memo_links",
    memos.map((memo) => memo.id),
  );
  const proposed = collectLinks(
    db.all(`SELECT p.memo_id AS item, g.id, g.name FROM ${PROPOSED_MEMO_LINKS} ORDER BY g.name`),
  );
  return memos.map((memo) => ({
    ...memo,
    suggestion: classificationOf(memo),
    ...membership(linked.get(memo.id), proposed.get(memo.id)),
    kind: "voice_memo",
    source_command: `comms memos show ${memo.source_id}`,
  }));
}

/** The lane of a recording: what its owner decided, or else whether its classification says that it needs them. */
export function memoLane(memo: CommsMemoRow, today: string): Lane | null {
  const standing = workStanding(memo, today);
  if (standing === "later" || standing === "done") return standing;
  const { action, attention, evidence } = memo.suggestion ?? {};
  if (standing === "dismissed" || !action || action === "none" || !evidence) return null;
  if (standing === "to_do") return standing;
  return attention === "needs_me" ? "suggestions" : null;
}

/** The recordings that need the owner now. */
export function readMemoFocus(db: CommsDatabase, limit = 100, now = new Date()): CommsMemoRow[] {
  const today = dayOf(now);
  return readMemoRows(db, { limit: Math.max(limit, MIN_SEARCHED) })
    .filter((memo) => ["to_do", "suggestions"].includes(memoLane(memo, today) ?? ""))
    .slice(0, limit);
}
