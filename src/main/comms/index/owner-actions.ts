import type { CommsDatabase } from "./comms-database";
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

export type OwnerAction = ReturnType<typeof ownerActions>[number];

/** What each reference points to, by the reference. One query for each sort of source, however many there are. */
const SOURCES = [
  `SELECT id AS ref, 'message' AS kind, channel, account, account || ':' || chat_id AS conversation_id, at AS source_at
   FROM messages WHERE id IN (SELECT value FROM json_each(?))`,
  `SELECT id AS ref, 'recording' AS kind, 'voice_memo' AS channel, recorded_at AS source_at
   FROM memo_recordings WHERE id IN (SELECT value FROM json_each(?))`,
  `SELECT id AS ref, 'call' AS kind, 'calls' AS channel, at AS source_at
   FROM call_events WHERE id IN (SELECT value FROM json_each(?))`,
  // Beside max(), SQLite gives the other columns of the row that has it.
  `SELECT 'conversation:' || account || ':' || chat_id AS ref, 'conversation' AS kind, channel,
     account || ':' || chat_id AS conversation_id, max(at) AS source_at
   FROM messages WHERE content_scope <> 'source_deleted' AND ref IN (SELECT value FROM json_each(?)) GROUP BY ref`,
];

function sourcesFor(db: CommsDatabase, refs: string[]): Map<string, ActionSource> {
  const wanted = JSON.stringify(refs);
  const rows = SOURCES.flatMap((sql) => db.all<ActionSource & { ref: string }>(sql, wanted));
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
