/*
 * Serves the commands that bring the index up to date, classify its messages, read one mail and
 * report the state of the sources. Refreshing and classifying write straight to the index
 * database, while reading a mail looks up the index row first and then the mail itself. The
 * replies count what was done, so they follow from the rows written.
 */
import { buildEmailMessage } from "@main/comms/email/email-message";
import { textParts } from "@main/comms/email/email-parts";
import { readMessageDetail } from "@main/comms/index/message-rows";
import { mailboxAddress } from "@main/util/outside-addresses";
import { recordOf } from "@shared/util/loose";
import { classified, POLICY } from "../index/classifications";
import { nextMessage } from "../index/messages";
import { insertRows, type Row } from "../index/schema";
import { ago, DAY } from "../index/times";
import { findMail } from "../mails.mjs";
import type { Commands, Fields, Tool } from "./tool";

const MESSAGES_IN_A_CALL = 10;

/** Every refresh finds one more message and every source in order. */
function refresh({ index: { db } }: Tool) {
  // The count serves as a sequence number: with two such messages already there, the next is
  // number 3. This depends on nextMessage giving its messages a source id with this prefix.
  const known = db
    .prepare("SELECT count(*) FROM messages WHERE source_id LIKE 'source-next-%'")
    .pluck()
    .get();
  insertRows(db, "messages", [nextMessage(Number(known) + 1)]);
  // The SQL json('true') stores a JSON boolean; a plain 'true' would be stored as a string.
  db.prepare(
    "UPDATE checkpoints SET value = json_set(value, '$.checked_at', ?, '$.complete', json('true')) WHERE key <> 'ziv:usage'",
  ).run(ago(0));
  return { schema_version: 1 as const, operation: "index", partial: false, messages: 1 };
}

/** A question needs the owner; nothing else does. */
function classify({ index: { db } }: Tool, { maxCalls, limit }: Fields, since: string) {
  // The join asks for a suggestion with the same hash and policy, so a message comes up again when
  // its text hash or the policy has changed. The smaller limit wins: limit 50 with 3 calls reads
  // 30 messages. Newest come first, and the rest stay unclassified for a later run.
  const messages = db
    .prepare<unknown[], Row>(
      `SELECT m.* FROM messages AS m LEFT JOIN suggestions AS s
         ON s.message_id = m.id AND s.hash = m.hash AND s.policy = ?
       WHERE s.message_id IS NULL AND m.content_scope <> 'source_deleted' AND m.at >= ?
       ORDER BY m.at DESC LIMIT ?`,
    )
    .all(POLICY, since, Math.min(Number(limit), Number(maxCalls) * MESSAGES_IN_A_CALL));
  for (const message of messages) {
    const isQuestion = String(message.text).includes("?");
    // A suggestion for an older hash or policy may still be there, so it goes before the new one
    // is inserted.
    db.prepare("DELETE FROM suggestions WHERE message_id = ?").run(message.id);
    insertRows(db, "suggestions", [
      classified(message, isQuestion ? "needs_me" : "none", isQuestion ? "reply" : "none"),
    ]);
  }
  // A started batch counts as a full call: 23 messages make 3 calls, and none make 0.
  const calls = Math.ceil(messages.length / MESSAGES_IN_A_CALL);
  insertRows(db, "ziv_call_budget", [{ at: ago(0), calls }]);
  return {
    schema_version: 1 as const,
    operation: "index",
    classification: { processed: messages.length, calls },
  };
}

/** Shows the sender's own HTML, as it came. */
function readMail({ reads }: Tool, { id }: Fields) {
  const source = readMessageDetail(reads, id!);
  // The request names the message by its index id, but the mail is found by its source id.
  const mail = findMail({ userId: "me", id: source.source_id, format: "full" });
  if (!mail || source.content_scope === "source_deleted") throw new Error("No such mail.");
  const reply = buildEmailMessage(source, mail, mailboxAddress("work"));
  const { html } = textParts(recordOf(mail.payload));
  // A mail without an HTML part keeps the body and format that buildEmailMessage gave it.
  return html ? { ...reply, body_html: html, format: "html" } : reply;
}

const denied = { status: "error", error: { code: "permission_denied" } };

export const sourceCommands: Commands = {
  "index refresh --max-messages 200 --max-calls 0 --no-classify --json": refresh,
  "index classify --max-calls {maxCalls} --limit {limit} --json": (tool, fields) =>
    classify(tool, fields, ""),
  "index classify --new-only --max-calls {maxCalls} --limit {limit} --json": (tool, fields) =>
    classify(tool, fields, ago(DAY)),
  "email-read {id} --json": readMail,
  "doctor --json": () => ({
    schema_version: 2,
    operation: "doctor",
    checked_at: ago(0),
    sources: [
      { channel: "messages", status: "ok" },
      { channel: "whatsapp", status: "ok" },
    ],
    call_sources: [
      { source: "apple", status: "ok" },
      { source: "whatsapp", ...denied },
    ],
  }),
};
