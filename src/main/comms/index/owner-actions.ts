import type { CommsDatabase } from "./comms-database";
import { CONVERSATION_ID } from "./group-conversations";
import type { WorkState } from "./work-standing";

interface StoredAction extends WorkState {
  id: string;
  source_ref: string;
  title: string;
  created_at: string;
}

interface ActionSource {
  kind: "message" | "recording" | "call" | "conversation";
  channel: string;
  source_at: string;
  account?: string;
  conversation_id?: string;
}

/** What references point to, by how they begin. One query for each sort, however many there are. */
const SOURCES = {
  "": `SELECT id AS ref, 'message' AS kind, channel, account, ${CONVERSATION_ID} AS conversation_id, at AS source_at
    FROM messages WHERE id IN (SELECT value FROM json_each(?))`,
  "memo:": `SELECT id AS ref, 'recording' AS kind, 'voice_memo' AS channel, recorded_at AS source_at
    FROM memo_recordings WHERE id IN (SELECT value FROM json_each(?))`,
  "call:": `SELECT id AS ref, 'call' AS kind, 'calls' AS channel, at AS source_at
    FROM call_events WHERE id IN (SELECT value FROM json_each(?))`,
  // Beside max(), SQLite gives the other columns of the row that has it.
  "conversation:": `SELECT 'conversation:' || ${CONVERSATION_ID} AS ref, 'conversation' AS kind, channel,
      ${CONVERSATION_ID} AS conversation_id, max(at) AS source_at
    FROM messages WHERE content_scope <> 'source_deleted' AND ref IN (SELECT value FROM json_each(?)) GROUP BY ref`,
};

function sourcesFor(db: CommsDatabase, refs: string[]): Map<string, ActionSource> {
  const rows = Object.entries(SOURCES).flatMap(([prefix, sql]) => {
    const wanted = refs.filter((ref) => ref.startsWith(prefix));
    return wanted.length > 0 ? db.all<ActionSource & { ref: string }>(sql, JSON.stringify(wanted)) : [];
  });
  return new Map(rows.map(({ ref, ...source }) => [ref, source]));
}

/** The owner's own actions, newest first, each with the time and place of what it points to. */
export function ownerActions(db: CommsDatabase) {
  const actions = db.all<StoredAction>(
    `SELECT id, source_ref, title, state AS work_state, until_at, created_at
     FROM manual_actions ORDER BY created_at DESC`,
  );
  const sources = sourcesFor(
    db,
    actions.map(({ source_ref }) => source_ref),
  );
  return actions.map(({ created_at, ...action }) => {
    const source = sources.get(action.source_ref);
    return {
      ...(source ?? { unavailable: true }),
      ...action,
      proposed_action: action.title,
      origin: "owner" as const,
      evidence: [],
      source_at: source?.source_at ?? created_at,
    };
  });
}
