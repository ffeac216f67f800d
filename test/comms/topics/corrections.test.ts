/*
 * Follows a correction from the form's plain fields to the change that is sent to the topic
 * service. correctionOf fills the fields from an existing claim, correctionChange turns them into
 * a change whose whole is what gets sent, and reworded alters only the words of a change that
 * already exists. latestClaims decides which wording a further correction starts from. The tests
 * mostly compare whole, since a field lost on the way would be lost to the service.
 */
import {
  type Correction,
  correctionChange,
  correctionOf,
  isComplete,
} from "@renderer/comms/topics/corrections";
import { reworded, topicChange } from "@renderer/comms/topics/topic-change";
import { latestClaims, topicView } from "@renderer/comms/topics/topic-view";
import { expect, test } from "vitest";

const correction: Correction = {
  target: "new",
  text: "The deposit is paid.",
  kind: "fact",
  status: "completed",
  due: "",
  owner: "",
};
/**
 * A new claim gets a key of its own, with 36 characters after the prefix, the length of a UUID;
 * the exact value can't be known beforehand.
 */
const newKey = expect.stringMatching(/^claim:[\w-]{36}$/);

test.each<[string, Partial<Correction>, { key: unknown; value: object }]>([
  ["a new claim", {}, { key: newKey, value: {} }],
  ["an accepted claim", { target: "claim:a" }, { key: "claim:a", value: {} }],
  [
    "a preference about a claim, which stays as it is",
    { target: "claim:a", kind: "preference" },
    { key: newKey, value: { kind: "preference", target: "claim:a", scope: "this_topic" } },
  ],
  [
    "a duty of somebody, until a moment of their own day",
    { due: "2027-06-12T18:30", owner: "Ada" },
    { key: newKey, value: { due_at: new Date(2027, 5, 12, 18, 30).toISOString(), owner: "Ada" } },
  ],
])("a correction stands for %s", (_name, entered, { key, value }) => {
  const change = correctionChange({ ...correction, ...entered }, { id: "feedback:1", transcript: "It is." });
  // toEqual also fails on additional values, so an empty due or owner must not turn up as an empty
  // string. The deadline is entered without a zone and read as local time, which is why the row
  // above builds it with new Date, where month 5 is June.
  expect(change.whole).toEqual({
    key,
    value: { text: correction.text, kind: "fact", status: "completed", basis: "owner_reported", ...value },
    feedback_id: "feedback:1",
    quote: "It is.",
  });
});

test("another correction of a claim goes on from the last one, proposed or prepared, and not from a suggestion", () => {
  // A change with a feedback_id goes back to the user's own words; one without it is a suggestion.
  const change = (key: string, text: string, feedback_id?: string) => ({ key, value: { text }, feedback_id });
  const claims = { a: { text: "Book the fery" }, b: { text: "Pay" }, c: { text: "Pack" } };
  const changes = [change("a", "Book the ferry", "feedback:1"), change("b", "Pay Ben", "feedback:1")];
  const proposals = [{ payload: { changes } }, { payload: { changes: [change("a", "Swim")] } }];
  const view = topicView.parse({ topic: { payload: { claims } }, proposals });
  // Claim a takes "Book the ferry" from the first proposal, and "Swim" is passed over for lack of
  // a feedback_id. For b the prepared "Pay Ben today" wins over the proposed "Pay Ben", and c
  // keeps its own text.
  const latest = latestClaims(view, [topicChange.parse(change("b", "Pay Ben today"))]);
  expect(Object.values(latest).map(({ text }) => text)).toEqual(["Book the ferry", "Pay Ben today", "Pack"]);
});

test("the deadline of a claim stays as it is when only its words are corrected", () => {
  // Neither value fits a field that holds a day and minutes: the first has no time, the second has
  // seconds. Each must come back exactly as it was and not be rebuilt from the field.
  for (const due_at of ["2027-06-12", "2027-06-12T09:30:15Z"]) {
    const { claims } = topicView.parse({ topic: { payload: { claims: { a: { text: "Pay", due_at } } } } })
      .topic.payload;
    const corrected = correctionOf({ target: "a", text: "Pay Ben" }, claims);
    const { whole } = correctionChange(corrected, { id: "feedback:1", transcript: "" });
    expect(whole).toMatchObject({ value: { text: "Pay Ben", due_at } });
  }
});

test("a corrected preference takes the place of itself, and stays about its claim", () => {
  const preference = { text: "Weekly", kind: "preference", status: "open", target: "claim:a" };
  const { claims } = topicView.parse({ topic: { payload: { claims: { p: preference } } } }).topic.payload;
  const corrected = correctionOf({ target: "p", text: "Monthly" }, claims);
  // The key stays "p", unlike a preference entered about a fact, which gets a new key. The target
  // is still claim:a and doesn't become the preference itself.
  const { whole } = correctionChange(corrected, { id: "feedback:1", transcript: "" });
  expect(whole).toMatchObject({
    key: "p",
    value: { text: "Monthly", kind: "preference", target: "claim:a" },
  });
});

test("a preference needs a claim, and a deadline a whole year", () => {
  expect(isComplete(correction)).toBe(true);
  expect(isComplete({ ...correction, text: " " })).toBe(false);
  expect(isComplete({ ...correction, kind: "preference" })).toBe(false);
  expect(isComplete({ ...correction, kind: "preference", target: "claim:a" })).toBe(true);
  // A date field can give a year such as 0027 while 2027 is still being typed, so a well-formed
  // date isn't enough.
  expect(isComplete({ ...correction, due: "0027-06-12T18:30" })).toBe(false);
});

test("other words leave the rest of a change as it was, also what only the topic service knows", () => {
  const rewordedTo = (words: string, change: object) => reworded(topicChange.parse(change), words).whole;
  // weight, depends_on and, further down, rank stand for fields the renderer has no use for; they
  // must survive both the parsing and the rewording. A claim keeps its words in text, the topic
  // itself in title.
  const claim = { key: "claim:a", value: { text: "Old", due_at: null, weight: 2 }, depends_on: ["b"] };
  expect(rewordedTo("New", claim)).toEqual({ ...claim, value: { ...claim.value, text: "New" } });
  const topic = { key: "$topic", value: { title: "Old", sources: ["m"] }, rank: 1 };
  expect(rewordedTo("New", topic)).toEqual({ ...topic, value: { title: "New", sources: ["m"] } });
});
