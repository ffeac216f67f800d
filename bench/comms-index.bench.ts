/*
 * Compares requests to the communications index with one plain scan of its messages table, so that
 * the limits hold on slow and fast machines alike. It writes a made-up index to a temporary
 * database, opens that once directly for the scan and once through the index's own request
 * function, and then times one request after another. Beside the duration, it watches how long the
 * event loop of the calling process is held up.
 */
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { createCommsIndex } from "@main/comms/index/comms-index";
import type { PortedRequest } from "@main/comms/index/ported-kinds";
import { sha256 } from "@main/util/digest";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { expect, it, onTestFinished } from "vitest";
import { createIndex, type Row } from "../test/stand-ins/comms/index/schema";
import { bestOf } from "./timing";

const MESSAGES = 100_000;
const PEOPLE = 500;
const TOPICS = 50;
const TEXT = "The hotel confirms the room, and asks when we arrive. ".repeat(4);

/** A third is classified, a tenth is linked to a topic, and a few were decided about. */
function everyday(): Record<string, Row[]> {
  const now = Date.now();
  const messages = Array.from({ length: MESSAGES }, (_, n) => {
    const sender = n % PEOPLE;
    return {
      id: sha256(`message ${n}`),
      at: new Date(now - n * 600_000).toISOString(),
      channel: "email",
      account: "work",
      chat_id: `email:work:thread-${n % 5_000}`,
      chat_name: `Trip ${n % 5_000}`,
      sender: `Person ${sender} <person${sender}@example.test>`,
      from_me: n % 10 === 0 ? 1 : 0,
      text: `${n} ${TEXT}`,
      hash: sha256(`content ${n}`),
      profile: "work",
      source_id: `source-${n}`,
    };
  });
  // Messages go round the topics: 7, 57 and 107 all belong to trip:7.
  const groupOf = (n: number) => `trip:${n % TOPICS}`;
  // Takes the messages whose number leaves 1 when divided by the step: 1, 4, 7 and so on for 3,
  // which makes 33,333. The number stays on the row because the group and the attention are
  // derived from it.
  const every = (step: number) =>
    messages.flatMap((message, n) => (n % step === 1 ? [{ ...message, n }] : []));
  return {
    messages,
    suggestions: every(3).map(({ id, hash, text, n }) => ({
      message_id: id,
      result: {
        attention: n % 4 ? "none" : "needs_me",
        action: "reply",
        evidence: [{ message_id: id, excerpt: text }],
        groups: [groupOf(n)],
      },
      review_state: "pending",
      hash,
      policy: "comms-focus/5",
    })),
    links: every(10).map(({ id, n }) => ({ message_id: id, group_id: groupOf(n) })),
    work_state: every(50).map(({ id }) => ({ message_id: id, state: "completed" })),
    groups: [
      ...Array.from({ length: TOPICS }, (_, n) => ({
        id: `trip:${n}`,
        kind: "situation",
        name: `Trip ${n}`,
      })),
      ...Array.from({ length: PEOPLE }, (_, n) => ({
        id: `person:${n}`,
        kind: "person",
        name: `Person ${n}`,
      })),
    ],
    identities: Array.from({ length: PEOPLE }, (_, n) => ({
      kind: "email",
      value: `person${n}@example.test`,
      person_id: `person:${n}`,
    })),
  };
}

it("reading an index of 100,000 messages", async () => {
  const path = join(tempDir(), "comms.sqlite");
  createIndex(path, everyday());
  const db = new Sqlite(path, { readonly: true });
  onTestFinished(() => void db.close());
  const { request, close } = createCommsIndex(path);
  onTestFinished(close);
  const scan = db.prepare("SELECT * FROM messages");
  const scanMs = await bestOf(() => {
    let count = 0;
    // Walking the iterator turns each row into an object without holding them all in memory; the
    // count proves that the scan went to the end.
    for (const _ of scan.iterate()) count++;
    expect(count).toBe(MESSAGES);
  });
  // This request is not timed, so that the work of a first request does not fall on the first
  // measured one.
  await request({ kind: "status" });

  const requests: PortedRequest[] = [
    { kind: "attention" },
    { kind: "conversations" },
    { kind: "search", query: "99999 the hotel" },
    { kind: "search", query: "hotel" },
    { kind: "person", id: "person:7" },
    { kind: "focus" },
    { kind: "context", id: "trip:7" },
    { kind: "peopleCandidates" },
  ];
  console.info(`one plain scan of 100,000 messages: ${scanMs.toFixed(0)} ms`);
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  for (const input of requests) {
    // Without the reset, the maximum would still hold the worst delay of earlier requests.
    delay.reset();
    const ms = await bestOf(() => request(input));
    // The histogram counts in nanoseconds.
    const blockedMs = delay.max / 1e6;
    console.info(
      `${Object.values(input).join(" ")}: ${ms.toFixed(0)} ms, ${(ms / scanMs).toFixed(1)} scans; longest block of the host ${blockedMs.toFixed(0)} ms`,
    );
    // If the scan takes 200 ms, a request has to stay below 500 ms.
    expect.soft(ms / scanMs).toBeLessThan(2.5);
    expect.soft(blockedMs).toBeLessThan(20);
  }
});
