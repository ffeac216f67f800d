import { execFileSync } from "node:child_process";
import { CONVERSATIONS, messageId, startComms } from "@test/support/comms";
import { expect, test } from "vitest";

function start() {
  const comms = startComms();
  // A run that exits with an error makes execFileSync throw before anything is parsed, which is
  // what the toThrow checks rely on. Topic requests go in by standard input, other commands by
  // their arguments.
  const run = (args: string[], input = "") =>
    JSON.parse(
      execFileSync(comms.env.MORLEX_COMMS_CLI_PATH, args, { input, encoding: "utf8", stdio: "pipe" }),
    );
  const topics = (request: object) => run(["topics", "--json"], JSON.stringify(request)).data;
  return { ...comms, run, topics };
}

test("the tool reads its words by their places, and refuses what it doesn't know", () => {
  const { run, runs, indexPath } = start();
  // The title looks like a switch on purpose: only its place in the command makes it a title.
  const title = "--json";
  run(["action-create", messageId("m2"), title, "--json"]);
  const { lanes } = run(["attention", "--limit", "100", "--json"]);
  expect(lanes.to_do.items).toContainEqual(expect.objectContaining({ title, source_ref: messageId("m2") }));
  // The same command passed with its limit, so leaving that out is enough to be refused.
  expect(() => run(["attention", "--json"])).toThrow("There is no such command");
  expect(runs()[0]).toEqual({
    program: "comms",
    args: ["action-create", messageId("m2"), title, "--json"],
    input: "",
    index: indexPath,
  });
});

test("an answer that was laid down is given in place of the tool's own", () => {
  const { run, answer } = start();
  answer("index refresh", { stdout: { partial: true } });
  expect(run(["index", "refresh", "--json"])).toEqual({ partial: true });
  // An answer is found by the words a command begins with, so "index" serves "index status". Text
  // that is no JSON is printed as it stands, with the given exit code.
  answer("index", { stdout: "half an", exit: 3 });
  expect(() => run(["index", "status", "--json"])).toThrow(
    expect.objectContaining({ status: 3, stdout: "half an" }),
  );
});

test("a stranger's mail comes with all that its sender put into it", () => {
  const { run, env } = start();
  const { body_html, source_id: id } = run(["email-read", messageId("m10"), "--json"]);
  expect(body_html).toMatch(/<script>.*<img src="https:.*<form/s);
  const params = JSON.stringify({ userId: "me", id, format: "full" });
  const args = ["gmail", "users", "messages", "get", "--params", params, "--format", "json"];
  const mail = JSON.parse(execFileSync(env.MORLEX_GWS_PATH, args, { encoding: "utf8" }));
  expect(mail).toMatchObject({ id, threadId: "thread-lisbon" });
});

test("a refresh brings a message, which is then classified", () => {
  const { run } = start();
  // Without classifying, the refreshed message stays among the unclassified, so the later count
  // can fall by exactly the number processed.
  run("index refresh --max-messages 200 --max-calls 0 --no-classify --json".split(" "));
  const { conversation } = run(["conversation", CONVERSATIONS.ben, "--limit", "100", "--json"]);
  const { id } = conversation.items.at(-1);
  const before = run(["index", "status", "--json"]).index.unclassified;
  const { classification } = run("index classify --new-only --max-calls 25 --limit 100 --json".split(" "));
  expect(run(["index", "status", "--json"]).index.unclassified).toBe(before - classification.processed);
  expect(run(["explain", id, "--json"]).item.suggestion).toMatchObject({ action: "reply" });
});

test("an address is accepted once, and is the person's from then on", () => {
  const { run } = start();
  const list = "person-contact-candidates person:ada --limit 25 --json".split(" ");
  const [candidate] = run(list).items;
  expect(candidate).toMatchObject({
    value: "carla@example.test",
    observed_count: 2,
    review_state: "pending",
  });
  const accept = [
    "person-contact-review",
    "accept",
    "person:ada",
    candidate.id,
    "--cloud-point-id",
    "p1",
    "--json",
  ];
  expect(run(accept).operation).toBe("updated");
  // The candidate has been decided, so a second acceptance fails, and the list no longer offers
  // it.
  expect(() => run(accept)).toThrow();
  expect(run(list).items).toEqual([]);
  const { identities, items } = run("person-feeds person:ada --days 90 --json --limit 50".split(" "));
  // The accepted address now counts as the person's, so their feed covers the mail conversation it
  // was seen in.
  expect(identities).toHaveLength(2);
  expect(items).toMatchObject([{ id: CONVERSATIONS.mail, message_count: 8, sent_by_person_count: 7 }]);
});

test("a topic changes only by what its owner ticked, and only as they saw it", () => {
  const { topics } = start();
  const request_id = "request-1";
  const create = { op: "create", request_id, title: "Lisbon", scope: "family", sources: [messageId("m1")] };
  const { topic_id } = topics(create);
  // Sending the same request id again returns the first topic and doesn't make another, so a
  // request can be repeated after a lost reply.
  expect(topics(create)).toEqual({ topic_id });

  const show = () => topics({ op: "show", topic_id });
  // Only builds the request, for the newest pending proposal and with the digests as they are now.
  // Build it right before sending: any change to the topic in between makes them out of date.
  const accept = (selected: string[]) => {
    const { topic, proposals } = show();
    const { id: proposal_id, digest } = proposals.findLast(
      ({ state }: { state: string }) => state === "pending",
    );
    return {
      op: "review",
      request_id: crypto.randomUUID(),
      proposal_id,
      expected_digest: digest,
      expected_revision: topic.digest,
      decision: "accept",
      selected,
    };
  };
  const review = accept(["$topic"]);
  topics(review);
  // Under a new id this is no repeat but a second review, and it still names the topic as it was
  // before the first one.
  expect(() => topics({ ...review, request_id: "request-2" })).toThrow();
  const { topic, source_versions: expected_sources, unassessed } = show();
  expect(topic).toMatchObject({ revision: 1, payload: { topic: { title: "Lisbon" } } });
  expect(unassessed).toHaveLength(1);

  const common = { topic_id, expected_revision: topic.digest };
  const transcript = "The deposit is paid, and Ada comes by train.";
  const feedback = topics({
    op: "feedback",
    request_id: "request-3",
    ...common,
    expected_sources,
    transcript,
  });
  const { changes } = topics({ op: "suggest", request_id: "request-4", ...common, feedback_id: feedback.id });
  // A copy of the suggested change under another key gives the proposal something to tick and
  // something to leave.
  const another = { ...changes[0], key: "claim:train" };
  topics({ op: "propose", request_id: "request-5", ...common, changes: [...changes, another] });
  topics(accept(["claim:train"]));
  const after = show();
  expect(Object.keys(after.topic.payload.claims)).toEqual(["claim:train"]);
  // Only the ticked claim entered the topic. The suggested changes are not lost, but wait in a
  // pending proposal.
  expect(after.proposals.at(-1)).toMatchObject({ state: "pending", payload: { changes } });
});
