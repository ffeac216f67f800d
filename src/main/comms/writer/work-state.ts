import { randomUUID } from "node:crypto";
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { addEvent, finds, inOneStep, now, type WritableIndex } from "./index-writing";

const STATES = {
  confirm: "confirmed",
  defer: "deferred",
  complete: "completed",
  reopen: "confirmed",
  dismiss: "dismissed",
} as const;

const HAS_MESSAGE = "SELECT 1 FROM messages WHERE id = ?";
const HAS_RECORDING = "SELECT 1 FROM memo_recordings WHERE id = ?";
const HAS_CALL = "SELECT 1 FROM call_events WHERE id = ?";
const HAS_CONVERSATION = "SELECT 1 FROM messages WHERE account || ':' || chat_id = ?";

const CONVERSATION_PREFIX = "conversation:";

function checkDeferral(isDeferred: boolean, until: string | undefined): void {
  if (!isDeferred && until !== undefined) throw new Error("Only deferred items accept an until date.");
  const today = new Date().toISOString().slice(0, "YYYY-MM-DD".length);
  if (isDeferred && (until === undefined || until < today)) {
    throw new Error("Deferral needs a current or future ISO date.");
  }
}

function writeState(index: WritableIndex, id: string, state: string, until: string | null): void {
  const { db } = index;
  if (id.startsWith("action:")) {
    const update = db.prepare(
      "UPDATE manual_actions SET state = ?, until_at = ?, updated_at = ? WHERE id = ?",
    );
    if (update.run(state, until, now(), id).changes === 0) throw new Error("Unknown owner action.");
    return;
  }
  const isMemo = id.startsWith("memo:");
  if (isMemo && !finds(index, HAS_RECORDING, id)) throw new Error("Unknown recording.");
  if (!isMemo && !finds(index, HAS_MESSAGE, id)) throw new Error("Unknown message.");
  const [table, key] = isMemo ? ["memo_work_state", "memo_id"] : ["work_state", "message_id"];
  db.prepare(
    `INSERT INTO ${table} (${key}, state, until_at, updated_at) VALUES (?, ?, ?, ?) ON CONFLICT (${key})
     DO UPDATE SET state = excluded.state, until_at = excluded.until_at, updated_at = excluded.updated_at`,
  ).run(id, state, until, now());
}

export function setItemState(
  index: WritableIndex,
  { id, state: requested, until }: IndexRequest<"itemState">,
): CommsEnvelope {
  const state = STATES[requested];
  checkDeferral(state === "deferred", until);
  inOneStep(index, () => {
    writeState(index, id, state, until ?? null);
    addEvent(index, "work-state", { message_id: id, state, until: until ?? null });
  });
  return { schema_version: 1, operation: "updated", message: `Local work state: ${state}` };
}

function isSource(index: WritableIndex, id: string): boolean {
  if (id.startsWith("memo:")) return finds(index, HAS_RECORDING, id);
  if (id.startsWith("call:")) return finds(index, HAS_CALL, id);
  if (!id.startsWith(CONVERSATION_PREFIX)) return finds(index, HAS_MESSAGE, id);
  return finds(index, HAS_CONVERSATION, id.slice(CONVERSATION_PREFIX.length));
}

/** Something that the owner means to do about a message, recording, call or conversation. */
export function createAction(
  index: WritableIndex,
  { id: source, title }: IndexRequest<"actionCreate">,
): CommsEnvelope {
  if (!isSource(index, source)) throw new Error("Choose an exact indexed source.");
  const id = `action:${randomUUID().replaceAll("-", "")}`;
  const time = now();
  index.db
    .prepare("INSERT INTO manual_actions VALUES (?, ?, ?, 'confirmed', NULL, ?, ?)")
    .run(id, source, title.trim(), time, time);
  return { schema_version: 2, operation: "updated", id };
}
