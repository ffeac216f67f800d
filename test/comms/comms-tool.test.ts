/*
 * Sends requests through CommsBridge to a test command line tool and checks which replies are
 * accepted, refused or asked for again. A test first sets the tool's answers by the words of the
 * command, then makes the request; a later answer for the same words replaces the earlier one.
 * Where it matters what reached the tool, the recorded runs are read back. Refusals are compared
 * with fixed texts, which differ between ordinary requests and topics.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { CommsBridge } from "@main/comms/comms-bridge";
import { startComms } from "@test/support/comms";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, test } from "vitest";

/**
 * Expected when the run itself fails: a bad exit code, too much output, or a tool that can't be
 * started.
 */
const FAILED = "Comms is unavailable or the request failed; check comms doctor locally.";
/**
 * Expected when there is no usable reply: no JSON, an array, or another schema version or
 * operation than the request calls for.
 */
const UNSUPPORTED = "Comms returned an unsupported response.";
const TOPIC_FAILED = "Topic request failed. Reload current evidence or use manual correction.";

const status = { schema_version: 2, operation: "index_status" };
const index = { schema_version: 2, operation: "index", partial: true };
const topics = { kind: "topics", request: { op: "list" } };

test("a reply of the comms tool counts only when it answers what was asked", async () => {
  const comms = startComms();
  const bridge = new CommsBridge();
  // Each row holds the request kind, the command words, the tool's answer and the outcome, where a
  // string is an error text and an object the reply. The 9 MiB row expects the failure text and
  // not the unsupported one, so its size counts before its content. A refresh differs from a
  // status: its exit code is forgiven if a valid reply was printed, and without one the reply is
  // unsupported.
  const cases: [string, string, { stdout?: string | object; exit?: number }, object | string][] = [
    ["status", "index status", { stdout: status }, status],
    ["status", "index status", { stdout: status, exit: 1 }, FAILED],
    ["status", "index status", { stdout: "Warning: {}" }, UNSUPPORTED],
    ["status", "index status", { stdout: [status] }, UNSUPPORTED],
    ["status", "index status", { stdout: { ...status, schema_version: 3 } }, UNSUPPORTED],
    ["status", "index status", { stdout: { ...status, operation: "index" } }, UNSUPPORTED],
    ["status", "index status", { stdout: "x".repeat(9 * 1024 * 1024) }, FAILED],
    // What was fetched before the end counts.
    ["refresh", "index refresh", { stdout: index, exit: 1 }, index],
    ["refresh", "index refresh", { exit: 1 }, UNSUPPORTED],
  ];
  for (const [kind, words, answer, expected] of cases) {
    comms.answer(words, answer);
    const reply = bridge.request({ kind });
    // The label is cut to 99 characters because one of the answers is 9 MiB long.
    if (typeof expected === "string")
      await expect(reply, JSON.stringify(answer).slice(0, 99)).rejects.toThrow(expected);
    else await expect(reply).resolves.toEqual(expected);
  }

  // The operation that counts depends on the request: explaining a call takes "calls_detail",
  // while showing one turns down a plain "detail".
  const call = { schema_version: 2, operation: "calls_detail" };
  comms.answer("explain", { stdout: call });
  comms.answer("calls show", { stdout: { ...call, operation: "detail" } });
  await expect(bridge.request({ kind: "explain", id: "call:apple:1" })).resolves.toEqual(call);
  await expect(bridge.request({ kind: "callShow", id: "call:apple:1" })).rejects.toThrow(UNSUPPORTED);
});

test("no topic, task or sender is left out where the owner has hundreds of them", async () => {
  const comms = startComms();
  const bridge = new CommsBridge();
  const groups = (count: number) => ({
    schema_version: 1,
    operation: "groups",
    items: Array.from({ length: count }, (_, at) => ({ id: `person:${at}` })),
  });
  // 200 items at a limit of 200 may mean that there are more, so the bridge asks again with the
  // higher limit and gets 230.
  comms.answer("group list --limit 200", { stdout: groups(200) });
  comms.answer("group list --limit 100000", { stdout: groups(230) });
  await expect(bridge.request({ kind: "groups" })).resolves.toEqual(groups(230));
  // What is known so far is better than nothing.
  comms.answer("group list --limit 100000", { exit: 1 });
  await expect(bridge.request({ kind: "groups" })).resolves.toEqual(groups(200));
  // Three items are below the limit of 200, so this list is already whole.
  comms.answer("group list --limit 200", { stdout: groups(3) });
  await expect(bridge.request({ kind: "groups" })).resolves.toEqual(groups(3));

  // The cut-off to_do lane leads to the second, larger request. Its reply is taken although the
  // done lane is still marked as truncated.
  const attention = (truncated: boolean) => ({
    schema_version: 2,
    operation: "attention",
    lanes: { to_do: { truncated }, later: { truncated: false }, done: { truncated: true } },
  });
  comms.answer("attention --limit 100", { stdout: attention(true) });
  comms.answer("attention --limit 1000", { stdout: attention(false) });
  await expect(bridge.request({ kind: "attention" })).resolves.toEqual(attention(false));

  // Here one mark covers the whole reply. The larger reply is still truncated, but it is returned
  // with its total of 300.
  const senders = { schema_version: 2, operation: "people_candidates", truncated: true };
  comms.answer("people-candidates --limit 100", { stdout: senders });
  comms.answer("people-candidates --limit 500", { stdout: { ...senders, total: 300 } });
  await expect(bridge.request({ kind: "peopleCandidates" })).resolves.toMatchObject({ total: 300 });
});

test("topics have a way and words of their own", async () => {
  const comms = startComms();
  const bridge = new CommsBridge();
  const reply = { schema_version: 1, operation: "topic_list", data: [] };
  comms.answer("topics", { stdout: reply });
  await expect(bridge.request(topics)).resolves.toEqual(reply);
  // A topic request travels as JSON on the tool's input, not in its arguments.
  expect(comms.runs().at(-1)?.input).toBe('{"op":"list"}');
  // A bad exit code, schema version 2 and an empty output all end in the same topic text. Unlike a
  // refresh, a valid reply doesn't make up for the exit code.
  for (const answer of [{ stdout: reply, exit: 1 }, { stdout: { ...reply, schema_version: 2 } }, {}]) {
    comms.answer("topics", answer);
    await expect(bridge.request(topics)).rejects.toThrow(TOPIC_FAILED);
  }

  // The topics are told which mail was read, and of no other reading.
  const mail = { schema_version: 2, operation: "email_message", text: "Hello" };
  const page = { schema_version: 2, operation: "indexed_conversation" };
  comms.answer("email-read", { stdout: mail });
  comms.answer("conversation", { stdout: page });
  comms.answer("topics", { stdout: { ...reply, operation: "topic_observe_reader" } });
  // Counting the runs so far leaves only those of the two reads below in the slice.
  const before = comms.runs().length;
  const read = (kind: string) => bridge.request({ kind: "topicReader", read: { kind, id: "m" } });
  await expect(read("conversationPage")).resolves.toEqual(page);
  await expect(read("emailMessage")).resolves.toEqual(mail);
  // The first two runs are the conversation and the mail, the third reports the mail to the
  // topics. With no others left, the conversation page was not reported.
  const [, , observation, ...others] = comms.runs().slice(before);
  expect(JSON.parse(observation!.input)).toMatchObject({
    op: "observe_reader",
    source_id: "m",
    result: mail,
  });
  expect(others).toEqual([]);
  // The mail itself can still be read, but a report that fails makes the whole request fail.
  comms.answer("topics", { exit: 1 });
  await expect(read("emailMessage")).rejects.toThrow(TOPIC_FAILED);
});

test("a tool that can't be started, or ends without reading, is said to be unavailable", async () => {
  // The directory is new and empty, so there is no program at this path.
  const missing = new CommsBridge(join(tempDir(), "comms"));
  await expect(missing.request({ kind: "status" })).rejects.toThrow(FAILED);
  await expect(missing.request({ kind: "refresh" })).rejects.toThrow(FAILED);
  await expect(missing.request(topics)).rejects.toThrow("Topic service unavailable");

  // The script closes its input and lives on for 0.3 seconds. A million characters don't fit into
  // a pipe's buffer, so the write breaks off, and that error has to end as a refusal of the
  // request.
  const deaf = join(tempDir(), "comms");
  writeFileSync(deaf, "#!/bin/sh\nexec <&-\nsleep 0.3\n", { mode: 0o700 });
  const audio = { op: "audio", request_id: "r", mime: "audio/webm", data: "x".repeat(1_000_000) };
  await expect(new CommsBridge(deaf).request({ kind: "topics", request: audio })).rejects.toThrow(
    "Topic service unavailable",
  );
});

// A missing index is a path with no file, a damaged one a file that isn't SQLite. The expected
// replies are set on the tool alone, so getting them shows that it was asked for the status, the
// write and the mail.
test.each(["missing", "damaged"])("the tool steps in where the index is %s for the host", async (state) => {
  const comms = startComms();
  const indexPath = join(tempDir(), "comms.sqlite");
  if (state === "damaged") writeFileSync(indexPath, "no database".repeat(1_000));
  setEnv({
    MORLEX_COMMS_INDEX: indexPath,
    MORLEX_ORU_COMMS_ENGINE: "ts",
    MORLEX_ORU_COMMS_WRITES: "ts",
    MORLEX_ORU_COMMS_EMAIL: "ts",
  });
  // Made after the settings, so that they are in place however early the bridge reads them.
  const bridge = new CommsBridge();
  const replies = {
    "index status": status,
    "action-create": { schema_version: 2, operation: "updated" },
    "email-read": { schema_version: 2, operation: "email_message" },
  };
  for (const [words, stdout] of Object.entries(replies)) comms.answer(words, { stdout });
  await expect(bridge.request({ kind: "status" })).resolves.toEqual(status);
  await expect(bridge.request({ kind: "actionCreate", id: "m", title: "Call" })).resolves.toEqual(
    replies["action-create"],
  );
  await expect(bridge.request({ kind: "emailMessage", id: "m" })).resolves.toEqual(replies["email-read"]);
  bridge.dispose();
});

test("persons are linked by ids alone, and a memory request never reaches the tool", async () => {
  const comms = startComms();
  const bridge = new CommsBridge();
  // The last argument looks like a command line option, and is refused as an id before it can
  // become one.
  await expect(bridge.cloudLink("confirm", "person:ada", "user-ada", "--force")).rejects.toThrow(
    "Invalid person link",
  );
  await expect(bridge.request({ kind: "memoryPreview", id: "c" })).rejects.toThrow(
    "Owner-private memory requests are handled in the main process",
  );
  // The empty list covers both requests: each was refused before a run began.
  expect(comms.runs()).toEqual([]);
});
