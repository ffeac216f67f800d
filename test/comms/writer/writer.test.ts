/*
 * Runs the writer of the comms index against a real SQLite file and checks what it leaves there.
 * Requests go in through the writer, while a second connection to the same file reads the tables,
 * prepares awkward states and holds locks. Accepted requests are judged by their reply, the rows
 * they change and the entries they add to the events table. Refused ones are judged by their
 * message and by tables that stay exactly as they were. The sample index supplies the ids, so the
 * tests depend on its messages, recordings, links and people.
 */
import { CommsWriter } from "@main/comms/writer/comms-writer";
import type { WriteRequest } from "@main/comms/writer/written-kinds";
import { CONVERSATIONS, messageId, startComms } from "@test/support/comms";
import Sqlite from "better-sqlite3";
import { expect, onTestFinished, test } from "vitest";

/** The proposed person of the sample: Carla, who wrote two mails. */
const CARLA = "person-candidate:60ceb07fed51f99466b1e9f9";
/**
 * The day in UTC: the first ten characters of an ISO timestamp are the year, month and day.
 */
const TODAY = new Date().toISOString().slice(0, 10);
/**
 * 86,400,000 is 24 × 60 × 60 × 1000, one day in milliseconds. UTC has no clock changes, so this
 * always lands on the previous date.
 */
const YESTERDAY = new Date(Date.now() - 86_400_000).toISOString().slice(0, 10);

/**
 * The writer and `db` are separate connections, so `db` sees a decision only once it is committed.
 * Both are closed when the test ends, also when it fails.
 */
function openWriter() {
  const { indexPath } = startComms();
  const db = new Sqlite(indexPath);
  const writer = new CommsWriter(indexPath);
  onTestFinished(() => {
    writer.close();
    db.close();
  });
  return {
    db,
    write: (input: WriteRequest) => writer.write(input),
    // Raw rows are arrays of values in the order of the SELECT, so the expectations list them by
    // position.
    rows: (sql: string, ...values: unknown[]) =>
      db
        .prepare(sql)
        .raw()
        .all(...values),
    // Sorted by rowid to give the events in the order they were written, which several tests
    // compare.
    events: () => db.prepare("SELECT kind, detail FROM events ORDER BY rowid").raw().all() as string[][],
  };
}

test("the owner's decisions about messages, recordings and own actions are kept", async () => {
  const { write, rows, events } = openWriter();
  // Must be an action that the sample already holds, since a state for an unknown one is refused.
  const action = `action:${"1".repeat(32)}`;
  // A request names a step and the index stores a state: "reopen" becomes "confirmed", "defer"
  // becomes "deferred" and "complete" becomes "completed".
  expect(await write({ kind: "itemState", id: messageId("m5"), state: "reopen" })).toEqual({
    schema_version: 1,
    operation: "updated",
    message: "Local work state: confirmed",
  });
  // The prefix of the id decides the table: "memo:" leads to memo_work_state, "action:" to
  // manual_actions and a bare message id to work_state. Today is the earliest day a deferral may
  // name.
  await write({ kind: "itemState", id: "memo:r1", state: "defer", until: TODAY });
  await write({ kind: "itemState", id: action, state: "complete" });

  expect(rows("SELECT state, until_at FROM work_state WHERE message_id = ?", messageId("m5"))).toEqual([
    ["confirmed", null],
  ]);
  expect(rows("SELECT state, until_at FROM memo_work_state WHERE memo_id = 'memo:r1'")).toEqual([
    ["deferred", TODAY],
  ]);
  expect(rows("SELECT state FROM manual_actions WHERE id = ?", action)).toEqual([["completed"]]);
  // Details are compared as JSON text, so the order of their keys counts. Recordings and actions
  // are logged under message_id too.
  expect(events()).toEqual([
    ["work-state", JSON.stringify({ message_id: messageId("m5"), state: "confirmed", until: null })],
    ["work-state", JSON.stringify({ message_id: "memo:r1", state: "deferred", until: TODAY })],
    ["work-state", JSON.stringify({ message_id: action, state: "completed", until: null })],
  ]);
});

test("an action can be about a message, a recording, a call or a conversation", async () => {
  const { write, rows } = openWriter();
  for (const id of [messageId("m1"), "memo:r1", "call:apple:1", `conversation:${CONVERSATIONS.family}`]) {
    const reply = await write({ kind: "actionCreate", id, title: "  Book it " });
    expect(reply).toEqual({
      schema_version: 2,
      operation: "updated",
      id: expect.stringMatching(/^action:[0-9a-f]{32}$/),
    });
    const stored = rows(
      "SELECT source_ref, title, state, until_at FROM manual_actions WHERE id = ?",
      reply.id,
    );
    // The title is stored trimmed, and a new action starts as confirmed with no date.
    expect(stored).toEqual([[id, "Book it", "confirmed", null]]);
  }
});

test("a proposed link is accepted or rejected once, with what was said of it before", async () => {
  const { db, write, rows, events } = openWriter();
  const pair = [messageId("m1"), "trip:lisbon"];
  // An earlier rejection of the same message and group that group-link:current proposes. Accepting
  // the link has to remove it, or the index would hold both answers.
  db.prepare("INSERT INTO rejections VALUES (?, ?, 'before')").run(pair);
  await write({ kind: "reviewLink", id: "group-link:current", decision: "accept" });
  await write({ kind: "reviewLink", id: "group-link:former", decision: "reject" });
  await write({ kind: "reviewLink", id: "memo-link:kitchen", decision: "accept" });

  expect(rows("SELECT origin FROM links WHERE message_id = ? AND group_id = ?", ...pair)).toEqual([
    ["reviewed"],
  ]);
  // The earlier rejection of m1 is gone, and the only one left comes from rejecting
  // group-link:former, which is about m11.
  expect(rows("SELECT message_id FROM rejections")).toEqual([[messageId("m11")]]);
  expect(rows("SELECT memo_id, group_id, origin FROM memo_links")).toEqual([
    ["memo:r2", "project:kitchen", "reviewed"],
  ]);
  expect(rows("SELECT id, state FROM group_suggestions ORDER BY id")).toEqual([
    ["group-link:current", "accepted"],
    ["group-link:former", "rejected"],
  ]);
  expect(events().map(([kind]) => kind)).toEqual([
    "group-suggestion-reviewed",
    "group-suggestion-reviewed",
    "memo-group-suggestion-reviewed",
  ]);
});

test("a topic type and a name make one group, in any letter case", async () => {
  const { write, rows, events } = openWriter();
  // The test can name the id in advance because it follows from the topic type and the name,
  // regardless of case and outer spaces. That is why the second creation meets the first group
  // instead of adding one.
  const id = "local:98233eca4388460dee9f";
  const reply = await write({ kind: "groupCreate", topicType: "client", name: " Dunn Family " });
  expect(reply).toMatchObject({ schema_version: 1, operation: "groups" });
  const group = { id, name: "Dunn Family", kind: "situation", topic_type: "client", description: null };
  expect(reply.items).toEqual([expect.objectContaining({ ...group, aliases: [] })]);
  await write({ kind: "groupCreate", topicType: "client", name: "DUNN FAMILY" });
  // The first spelling stays, although the second request is logged as well, which makes two
  // events.
  expect(rows("SELECT name FROM groups WHERE id = ?", id)).toEqual([["Dunn Family"]]);
  expect(events()).toHaveLength(2);

  const circle = await write({ kind: "groupCreate", topicType: "circle", name: "Choir" });
  expect(circle.items).toEqual([expect.objectContaining({ kind: "circle", topic_type: "circle" })]);
});

test("a proposed person becomes a new one, joins a known one, or is never proposed again", async () => {
  const { db, write, rows, events } = openWriter();
  const reply = await write({ kind: "personCandidateAccept", id: CARLA, name: " Carla Ruiz " });
  const [person] = reply.items as { id: string }[];
  expect(person).toMatchObject({ name: "Carla Ruiz", kind: "person", aliases: [], topic_type: null });
  expect(rows("SELECT person_id FROM identities WHERE value = 'carla@example.test'")).toEqual([[person!.id]]);
  expect(events().map(([kind]) => kind)).toEqual(["group-created", "identity-verified"]);

  // With the address no longer assigned to anybody, Carla is a candidate again under the same id,
  // and the next way of accepting her can be tried.
  db.exec("DELETE FROM identities WHERE value = 'carla@example.test'");
  await write({ kind: "personCandidateAccept", id: CARLA, personId: "person:ada" });
  expect(rows("SELECT person_id FROM identities WHERE value = 'carla@example.test'")).toEqual([
    ["person:ada"],
  ]);

  db.exec("DELETE FROM identities WHERE value = 'carla@example.test'");
  await write({ kind: "personCandidateReject", id: CARLA });
  // The address is free here as it was above, so only the rejection can be what keeps the
  // candidate away.
  await expect(write({ kind: "personCandidateAccept", id: CARLA, name: "Carla" })).rejects.toThrow(
    "Refresh People to review and choose an exact candidate.",
  );
});

test("a refusal says why and changes nothing", async () => {
  const { db, write } = openWriter();
  // This update and the two below each spoil one precondition: the recording's transcript hash,
  // the hash of m1, and a sender that can be matched to a person. The refusals about
  // memo-link:kitchen, group-link:current and `nobody` rest on them.
  db.prepare("UPDATE memo_recordings SET transcript_hash = NULL WHERE id = 'memo:r2'").run();
  db.prepare("UPDATE messages SET hash = 'changed' WHERE id = ?").run(messageId("m1"));
  // Without an address in it, this sender can't be anybody's contact.
  db.prepare("UPDATE messages SET channel = 'imessage', sender = 'x@y <nobody>' WHERE id = ?").run(
    messageId("m10"),
  );
  const nobody = "person-candidate:8935ddf4ab2e402b823a5d45";
  const tables = db.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all() as string[];
  // Reads every table in full, so a stray row anywhere, including in events, would show in the
  // comparison.
  const content = () => tables.map((table) => db.prepare(`SELECT * FROM ${table}`).all());
  const before = content();
  const deferral = "Deferral needs a current or future ISO date.";
  // A link can be refused for one answer only: group-link:former can't be accepted here, though an
  // earlier test rejects it without trouble.
  const refusals: [WriteRequest, string][] = [
    [{ kind: "itemState", id: messageId("m1"), state: "defer" }, deferral],
    [{ kind: "itemState", id: messageId("m1"), state: "defer", until: YESTERDAY }, deferral],
    [
      { kind: "itemState", id: messageId("m1"), state: "complete", until: TODAY },
      "Only deferred items accept an until date.",
    ],
    [{ kind: "itemState", id: "action:gone", state: "complete" }, "Unknown owner action."],
    [{ kind: "itemState", id: "memo:gone", state: "complete" }, "Unknown recording."],
    [{ kind: "itemState", id: "gone", state: "complete" }, "Unknown message."],
    [{ kind: "actionCreate", id: "conversation:gone", title: "Call" }, "Choose an exact indexed source."],
    [{ kind: "reviewLink", id: "gone", decision: "accept" }, "Use an exact pending group link ID."],
    [
      { kind: "reviewLink", id: "memo-link:gone", decision: "accept" },
      "Use a pending memo link ID from review.",
    ],
    [
      { kind: "reviewLink", id: "memo-link:kitchen", decision: "reject" },
      "Reprocess this memo before reviewing its link.",
    ],
    [
      { kind: "reviewLink", id: "group-link:former", decision: "accept" },
      "Reclassify this message before accepting a legacy proposal.",
    ],
    [
      { kind: "reviewLink", id: "group-link:current", decision: "accept" },
      "Refresh and classify this message before reviewing its link.",
    ],
    [
      { kind: "personCandidateAccept", id: CARLA, personId: "trip:lisbon" },
      "Choose an exact existing person.",
    ],
    [
      { kind: "personCandidateAccept", id: nobody, name: "Nobody" },
      "Supply a complete email address, phone number, or WhatsApp ID.",
    ],
  ];
  for (const [request, message] of refusals) {
    // The message also serves as the label of the expectation, so a failure tells which request it
    // was.
    await expect(write(request), message).rejects.toThrow(message);
  }
  expect(content()).toEqual(before);

  // Now the request is valid but logging it fails. No row may remain in work_state, so the
  // decision and its event have to be written in one transaction.
  db.exec("DROP TABLE events");
  await expect(write({ kind: "itemState", id: messageId("m1"), state: "complete" })).rejects.toThrow(
    "events",
  );
  expect(db.prepare("SELECT 1 FROM work_state WHERE message_id = ?").get(messageId("m1"))).toBeUndefined();
});

test("while the comms tool writes, a decision waits and the host goes on", async () => {
  const { db, write } = openWriter();
  await write({ kind: "itemState", id: messageId("m1"), state: "confirm" });
  // Takes SQLite's write lock at once, even without a write, as another process would while it
  // updates the index.
  db.exec("BEGIN IMMEDIATE");
  let isDone = false;
  // Runs on success and on failure, so a false isDone also rules out an early "database is locked"
  // error.
  const decision = write({ kind: "itemState", id: messageId("m1"), state: "complete" }).finally(() => {
    isDone = true;
  });
  // This timer and the COMMIT below share a thread with the caller of the writer. If waiting for
  // the lock blocked that thread, the lock could never be released.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(isDone).toBe(false);
  db.exec("COMMIT");
  expect(await decision).toMatchObject({ message: "Local work state: completed" });
});

test("a missing index is refused, not made", async () => {
  // Created outside the expectation, so the constructor must not throw; the missing file has to
  // show as a rejected write.
  const writer = new CommsWriter("/nowhere/comms.sqlite");
  onTestFinished(() => writer.close());
  await expect(writer.write({ kind: "personCandidateReject", id: CARLA })).rejects.toThrow();
});
