/*
 * Records the owner's decision on a proposed group link. Messages and recordings follow the same
 * steps, so the tables, columns and wording that differ sit in two descriptions, and the prefix of
 * the ID picks one. Within one transaction the proposal is checked, its state is set, a link or
 * rejection is stored and an event is added; an error at any point undoes all of it.
 */
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { POLICY } from "../index/message-rows";
import { addEvent, inOneStep, now, type WritableIndex } from "./index-writing";

interface Suggestion {
  /** The message or recording. */
  subject: string;
  group_id: string;
  state: string;
  policy: string;
  /** Whether the subject still is as it was when the link was proposed. */
  is_current: number | null;
}

/**
 * `find` compares the hash kept with the proposal to the present one. The left join gives null
 * when the message is gone, which counts as outdated just like a 0 for a changed hash.
 */
const MESSAGE_LINK = {
  find: `SELECT s.message_id AS subject, s.group_id, s.state, s.policy, s.hash = m.hash AS is_current
    FROM group_suggestions AS s LEFT JOIN messages AS m ON m.id = s.message_id WHERE s.id = ?`,
  suggestions: "group_suggestions",
  links: "links",
  rejections: "rejections",
  subject: "message_id",
  event: "group-suggestion-reviewed",
  reviewed: "Group link reviewed locally.",
  notPending: "Use an exact pending group link ID.",
  outdated: "Refresh and classify this message before reviewing its link.",
};

/**
 * Typed after the message variant, so a field added there has to be filled in here as well.
 */
const MEMO_LINK: typeof MESSAGE_LINK = {
  find: `SELECT s.memo_id AS subject, s.group_id, s.state, s.policy, s.transcript_hash = m.transcript_hash AS is_current
    FROM memo_group_suggestions AS s LEFT JOIN memo_recordings AS m ON m.id = s.memo_id WHERE s.id = ?`,
  suggestions: "memo_group_suggestions",
  links: "memo_links",
  rejections: "memo_rejections",
  subject: "memo_id",
  event: "memo-group-suggestion-reviewed",
  reviewed: "Memo link reviewed locally.",
  notPending: "Use a pending memo link ID from review.",
  outdated: "Reprocess this memo before reviewing its link.",
};

/** The owner's word on a proposed link between a message or recording and a group. */
export function reviewLink(
  index: WritableIndex,
  { id, decision }: IndexRequest<"reviewLink">,
): CommsEnvelope {
  const { db } = index;
  const kind = id.startsWith("memo-link:") ? MEMO_LINK : MESSAGE_LINK;
  const accepted = decision === "accept";
  inOneStep(index, () => {
    const suggestion = db.prepare<[string], Suggestion>(kind.find).get(id);
    // Covers an unknown ID too, and keeps a link that has been decided from being decided again.
    if (suggestion?.state !== "pending") throw new Error(kind.notPending);
    if (!suggestion.is_current) throw new Error(kind.outdated);
    // Only accepting needs the current policy; a message proposal made under another one can still
    // be rejected. Recordings are not held to this.
    if (kind === MESSAGE_LINK && accepted && suggestion.policy !== POLICY) {
      throw new Error("Reclassify this message before accepting a legacy proposal.");
    }

    const { subject, group_id: group } = suggestion;
    const state = accepted ? "accepted" : "rejected";
    // Table and column names can't be bound as parameters, so they come from the constants above,
    // while the values are bound.
    db.prepare(`UPDATE ${kind.suggestions} SET state = ?, updated_at = ? WHERE id = ?`).run(state, now(), id);
    if (accepted) {
      db.prepare(`INSERT INTO ${kind.links} VALUES (?, ?, 'reviewed', ?) ON CONFLICT DO NOTHING`).run(
        subject,
        group,
        now(),
      );
      // Accepting lifts an earlier rejection of the same pair, which would otherwise stand beside
      // the new link.
      db.prepare(`DELETE FROM ${kind.rejections} WHERE ${kind.subject} = ? AND group_id = ?`).run(
        subject,
        group,
      );
    } else {
      db.prepare(`INSERT INTO ${kind.rejections} VALUES (?, ?, ?) ON CONFLICT DO NOTHING`).run(
        subject,
        group,
        now(),
      );
    }
    addEvent(index, kind.event, { id, accepted });
  });
  return { schema_version: 2, operation: "updated", message: kind.reviewed };
}
