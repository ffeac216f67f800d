/*
 * Sets the work state of a message, recording or owner's action. The requested verb is turned into
 * a stored state and the date is checked before the lock is taken; then the state and its event
 * are written together or not at all.
 */
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { addEvent, inOneStep, isIndexed, now, type WritableIndex } from "./index-writing";

/**
 * Confirming and reopening end in the same state.
 */
const STATES = {
  confirm: "confirmed",
  defer: "deferred",
  complete: "completed",
  reopen: "confirmed",
  dismiss: "dismissed",
} as const;

function checkDeferral(isDeferred: boolean, until: string | undefined): void {
  if (!isDeferred && until !== undefined) throw new Error("Only deferred items accept an until date.");
  // The first ten characters of the UTC time, so "today" is the day in UTC, not the local one.
  const today = new Date().toISOString().slice(0, "YYYY-MM-DD".length);
  // ISO dates sort as text: on 2025-03-10, "2025-03-09" is refused and "2025-03-10" passes.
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
    // Actions have a row from the start, so an update that changes none means an unknown ID.
    if (update.run(state, until, now(), id).changes === 0) throw new Error("Unknown owner action.");
    return;
  }
  const isMemo = id.startsWith("memo:");
  // Checked first, as the upsert below would otherwise create a state for something that isn't
  // indexed.
  if (isMemo && !isIndexed(index, "memo_recordings", id)) throw new Error("Unknown recording.");
  if (!isMemo && !isIndexed(index, "messages", id)) throw new Error("Unknown message.");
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
    // Without a date null is written, which clears the date of an earlier deferral.
    writeState(index, id, state, until ?? null);
    addEvent(index, "work-state", { message_id: id, state, until: until ?? null });
  });
  return { schema_version: 1, operation: "updated", message: `Local work state: ${state}` };
}
