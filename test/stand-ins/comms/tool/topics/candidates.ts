/*
 * Settles a pending group candidate in the index and, if it is accepted, creates the group through
 * the application's own write operation.
 */
import { write } from "@main/comms/writer/operations";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import type { Fields, Tool } from "../tool";

/** Reviews a proposed new group, which the application can't write itself. Null when the id is another's. */
export function createTopicOfCandidate(
  { reads, index }: Tool,
  { id, decision }: Fields,
): CommsEnvelope | null {
  const candidate = reads.get<{ name: string; message_id: string }>(
    "SELECT name, message_id FROM group_candidates WHERE id = ? AND state = 'pending'",
    id,
  );
  // A candidate that was already decided gives null too, so a second review changes nothing.
  if (!candidate) return null;
  index.db
    .prepare("UPDATE group_candidates SET state = ? WHERE id = ?")
    .run(decision === "accept" ? "accepted" : "rejected", id);
  // The new group takes the candidate's name.
  if (decision === "accept") write(index, { kind: "groupCreate", name: candidate.name, topicType: "other" });
  return { schema_version: 2, operation: "updated", message: "New group reviewed locally." };
}
