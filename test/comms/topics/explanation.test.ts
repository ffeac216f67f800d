// @vitest-environment happy-dom

import { createHash } from "node:crypto";
import { createExplanation } from "@renderer/comms/topics/explanation";
import { topicRecording } from "@renderer/comms/topics/topic-replies";
import { topicView } from "@renderer/comms/topics/topic-view";
import { beforeEach, expect, test, vi } from "vitest";

type Answer = (reply: object) => void;

/** The requests that wait for an answer, by operation. */
const waiting = new Map<string, Answer>();

beforeEach(() => {
  // Drafts are kept here, and without this the words of one test would show up in the next.
  localStorage.clear();
  waiting.clear();
  vi.stubGlobal("oruDesktop", {
    ui: { keepText: async () => true },
    comms: {
      request: ({ request }: { request: { op: string } }) =>
        new Promise((resolve) => waiting.set(request.op, (data) => resolve({ data }))),
    },
  });
});

async function answer(op: string, reply: object) {
  // The request may go out only some turns after the call that causes it. The entry is deleted
  // once answered, so that a later wait can't be met by an old request.
  await vi.waitFor(() => expect(waiting.has(op)).toBe(true));
  waiting.get(op)?.(reply);
  waiting.delete(op);
}

function explain() {
  const run = (task: () => Promise<unknown>) => task().then(() => {});
  const topic = { topicId: "topic:1", digest: "d", sourceVersions: {}, run };
  // Each call builds a new explanation over the same localStorage, so calling explain again stands
  // for a restart of the app.
  const explanation = createExplanation(topic, "kept words");
  return { explanation, state: explanation.store.getState };
}

const memo = topicRecording.parse({ source_id: "memo:1", transcript: "It was in May." });

test.each([
  ["typed", "Two", (explanation: ReturnType<typeof createExplanation>) => explanation.write("Two")],
  [
    "chosen",
    memo.transcript,
    (explanation: ReturnType<typeof createExplanation>) => explanation.choose(memo),
  ],
])(
  "corrections of earlier words don't come beside words that were %s since",
  async (_how, words, replace) => {
    const { explanation, state } = explain();
    explanation.write("One");
    // Suggesting takes two requests: the words are saved as feedback first, and then suggestions
    // for them are asked for. The words are replaced while the second is open, so its reply, which
    // quotes "One", has to be dropped.
    const suggested = explanation.suggest();
    await answer("feedback", { id: "feedback:1" });
    await vi.waitFor(() => expect(waiting.has("suggest")).toBe(true));
    replace(explanation);
    await answer("suggest", { changes: [{ key: "claim:a", quote: "One" }], unresolved: ["Which one?"] });
    await suggested;
    expect(state()).toMatchObject({ transcript: words, saved: null, cards: [], unresolved: [] });

    explanation.write("One");
    explanation.edit({ text: "It is paid." });
    const added = explanation.addCard();
    // This time the words are replaced while they are still being saved. No card is made for them,
    // but the correction the user typed stays in the form.
    replace(explanation);
    await answer("feedback", { id: "feedback:2" });
    await added;
    expect(state()).toMatchObject({ saved: null, cards: [], correction: { text: "It is paid." } });
  },
);

test("a corrected claim keeps all that the user has entered nothing for, and the next correction is of another", async () => {
  const said = { kind: "obligation", status: "open", due_at: "2027-05-05T12:00:30.000Z", owner: "Ben" };
  const payload = { claims: { "claim:a": { text: "Book the fery", ...said } } };
  const { claims } = topicView.parse({ topic: { payload } }).topic.payload;
  const { explanation, state } = explain();
  explanation.write("It has two r.");
  explanation.edit({ text: "Book the ferry", owner: "" });
  // The claim is chosen after the fields were filled in. The empty owner counts as nothing
  // entered, so "Ben" stays, and so does the deadline with its seconds.
  explanation.aim("claim:a");
  const added = explanation.addCard(claims);
  await answer("feedback", { id: "feedback:1" });
  await added;
  explanation.edit({ text: "It is paid." });
  // Needs no answer, because the words were already saved for the first card. The form has also
  // let go of claim:a, so this card gets another key.
  await explanation.addCard(claims);
  const value = { text: "Book the ferry", basis: "owner_reported", ...said };
  expect(state().cards).toMatchObject([
    { whole: { key: "claim:a", value } },
    { key: expect.not.stringMatching("claim:a$"), value: { text: "It is paid.", kind: "fact", due_at: "" } },
  ]);
});

test("a transcription ends the corrections of other words, and spares what was typed meanwhile", async () => {
  const { explanation, state } = explain();
  explanation.choose(topicRecording.parse({ source_id: "topic-audio:1", transcript: "Old" }));
  const saving = explanation.saveTranscript();
  await answer("feedback", { id: "feedback:1" });
  await saving;
  explanation.edit({ text: "It is paid." });
  await explanation.addCard();
  expect(state().cards).toMatchObject([{ whole: { feedback_id: "feedback:1", quote: "Old" } }]);

  // The new transcript replaces "Old", the words the card quotes, so the card and the saved
  // feedback go with them.
  const transcribed = explanation.transcribe();
  await answer("transcribe", { source_id: "topic-audio:1", transcript: "New" });
  await transcribed;
  expect(state()).toMatchObject({ transcript: "New", saved: null, cards: [] });

  const again = explanation.transcribe();
  // Typed while the transcription is under way, so the reply must not overwrite it.
  explanation.write("Typed");
  await answer("transcribe", { source_id: "topic-audio:1", transcript: "New" });
  await again;
  expect(state().transcript).toBe("Typed");
});

test("the user's other corrections wait for a packet of their own, also beside a new version and other words", async () => {
  const { explanation, state } = explain();
  explanation.write("One");
  for (const text of ["It is paid.", "It is late."]) {
    explanation.edit({ text });
    const added = explanation.addCard();
    // Only the first pass saves the words; the second finds them saved, and waiting for a request
    // there would time out.
    if (!state().saved) await answer("feedback", { id: "feedback:1" });
    await added;
  }
  // Ticks only the first card. Proposing sends that one and leaves "It is late." for later.
  explanation.tick(0, true);
  const proposed = explanation.propose();
  await answer("propose", {});
  await proposed;
  const run = (task: () => Promise<unknown>) => task().then(() => {});
  // Opens the same topic at a newer version. The remaining card has to outlast this as well as the
  // change of words below.
  explanation.open({ topicId: "topic:1", digest: "new", sourceVersions: {}, run });
  explanation.write("Typed");
  explanation.choose(memo);
  // The second recording takes the place of the first one's words, while "Typed" stays in front of
  // them.
  explanation.choose(topicRecording.parse({ source_id: "memo:2", transcript: "It was in June." }));
  expect(state()).toMatchObject({
    transcript: "Typed\n\nIt was in June.",
    cards: [{ value: { text: "It is late." }, quote: "One" }],
  });

  explanation.tick(0, true);
  const request = vi.spyOn(oruDesktop.comms, "request");
  const again = explanation.propose();
  // Two saves come before the proposal. The card goes out with the id from the second, feedback:3,
  // still quoting "One" and not the words now in the box, and against the new revision.
  await answer("feedback", { id: "feedback:2" });
  await answer("feedback", { id: "feedback:3" });
  await answer("propose", {});
  await again;
  expect(request.mock.lastCall).toMatchObject([
    { request: { expected_revision: "new", changes: [{ quote: "One", feedback_id: "feedback:3" }] } },
  ]);
});

test("an unsaved recording can still be saved after another one was chosen", async () => {
  const recording = { sound: new Blob(["sound"], { type: "audio/webm;codecs=opus" }), isFull: false };
  const { explanation, state } = explain();
  // Put straight into the store, so the test needs no microphone.
  explanation.store.setState({ recording });
  explanation.choose(memo);
  expect(state().recording).toEqual(recording);
  const saved = explanation.saveRecording();
  await answer("audio", { source_id: "topic-audio:1" });
  await saved;
  expect(state()).toMatchObject({ recording: { isSaved: true }, audio: { source_id: "topic-audio:1" } });
});

test("words that the browser died over are there again, unless they were saved", async () => {
  const { explanation } = explain();
  const afterRestart = () => explain().state().transcript;
  explanation.write("The deposit is paid.");
  expect(afterRestart()).toBe("The deposit is paid.");
  const saving = explanation.saveTranscript();
  await answer("feedback", { id: "feedback:1" });
  await saving;
  // Saved words no longer count as a draft, so a restart begins with an empty box.
  expect(afterRestart()).toBe("");
});

test("a recording whose answer was lost is saved once", async () => {
  const { explanation, state } = explain();
  explanation.store.setState({ recording: { sound: new Blob(["sound"]), isFull: false } });
  const ops: string[] = [];
  const saved: object[] = [];
  let isAway = false;
  const request = async ({ request }: { request: { op: string; data: string } }) => {
    // Thrown before the operation is noted, so ops lists only what reached the service.
    if (isAway) throw new Error("offline");
    ops.push(request.op);
    if (request.op === "recordings") return { data: saved };
    // Taken over the decoded bytes and not over the base64 text. With the answer lost, the
    // checksum is what ties an entry in the list to this sound.
    const checksum = createHash("sha256").update(request.data, "base64").digest("hex");
    saved.push({ source_id: `topic-audio:${saved.length}`, checksum });
    // The sound is stored before the error is thrown, so the service has it while the caller
    // learns only that it is offline. Later requests fail too until the test sets this back.
    isAway = true;
    throw new Error("offline");
  };
  vi.stubGlobal("oruDesktop", { comms: { request } });
  await expect(explanation.saveRecording()).rejects.toThrow("offline");
  expect(state().recording?.isSaved).toBeUndefined();
  isAway = false;
  await explanation.saveRecording();
  expect(state()).toMatchObject({ recording: { isSaved: true }, audio: { source_id: "topic-audio:0" } });
  // The second attempt looks through the stored recordings, finds the sound there and takes over
  // its id, without sending the audio again.
  expect(ops).toEqual(["audio", "recordings"]);
});

test("the user's own corrections are there another day, and go back to words saved for the topic as it then is", async () => {
  const { explanation } = explain();
  explanation.write("One");
  explanation.edit({ text: "It is paid." });
  const added = explanation.addCard();
  await answer("feedback", { id: "feedback:1" });
  await added;
  explanation.edit({ text: "It is late." });
  await explanation.addCard();
  // Empties the second card. After the restart only the first is there, while the half-written
  // correction in the form is kept.
  explanation.editCard(1, "");
  explanation.edit({ text: "Half a thou" });

  const later = explain();
  expect(later.state()).toMatchObject({
    cards: [{ version: "d" }],
    correction: { text: "Half a thou" },
  });
  later.explanation.tick(0, true);
  const proposed = later.explanation.propose();
  // The words are saved anew before the proposal, although feedback:1 was given for them earlier.
  // Once proposed, the card is gone for good, and the unfinished correction outlasts that too.
  await answer("feedback", { id: "feedback:2" });
  await answer("propose", {});
  await proposed;
  expect(explain().state()).toMatchObject({ cards: [], correction: { text: "Half a thou" } });
});
