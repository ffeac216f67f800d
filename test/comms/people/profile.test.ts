import { setImmediate } from "node:timers/promises";
import type { CloudContactPoint } from "@renderer/comms/people/cloud-person";
import { identityPoints } from "@renderer/comms/people/identity-point";
import { contactCandidate } from "@renderer/comms/people/person";
import { createProfile } from "@renderer/comms/people/profile";
import { isProfileBusy } from "@renderer/comms/people/profile-state";
import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";
import { expect, test } from "vitest";

type Answer = object | Error | ((input: never) => object);

const email = { id: "p1", kind: "email", value: "ada@example.test", verification: "" };
const candidate = { id: "contact:1", value: "Ada@New.test", review_state: "pending" };
const LINKED = {
  cloudLinkShow: { link: { cloud_person_id: "hosted-ada" } },
  cloudPerson: { data: { person: { id: "hosted-ada", name: "Ada M." }, points: [email] } },
};

/** The profile of Ada, where requests are answered as given. */
function openProfile(
  answers: Record<string, Answer> = {},
  directCloudId?: string,
  personId = directCloudId ?? "person:ada",
) {
  const asked: CommsRequest[] = [];
  const person = { personId, name: "Ada", directCloudId };
  const profile = createProfile(person, async (input) => {
    asked.push(input);
    const answer = answers[input.kind] ?? {};
    if (answer instanceof Error) throw answer;
    return (typeof answer === "function" ? answer(input as never) : answer) as CommsEnvelope;
  });
  const state = () => profile.store.getState();
  return {
    profile,
    answers,
    state,
    async start() {
      const stop = profile.start();
      await setImmediate();
      return stop;
    },
    /** The requests since the last call, in any order. */
    asked: () => asked.splice(0),
    kinds: () => asked.splice(0).map(({ kind }) => kind),
  };
}

const grantMissing = new Error("sign-in-again");
const failure = new Error("The host's own words");
const LOCAL = ["personEvents", "personFeeds", "personActivity", "personContactCandidates"];

test("a person nobody has linked is looked for by name, and a cloud contact asks nothing of the index", async () => {
  const unlinked = openProfile({ cloudPeople: { data: { people: [{ id: "hosted-ada", name: "Ada M." }] } } });
  await unlinked.start();
  const asked = unlinked.asked();
  expect(asked).toContainEqual({ kind: "cloudPeople", q: "Ada" });
  expect(asked.map(({ kind }) => kind)).toEqual(expect.arrayContaining(LOCAL));
  expect(unlinked.state()).toMatchObject({ cloudId: "", matches: [{ id: "hosted-ada", name: "Ada M." }] });

  const { data } = LINKED.cloudPerson;
  const cloudOnly = openProfile({ cloudPerson: { data: { ...data, photoAvailable: true } } }, "hosted-ada");
  expect(cloudOnly.state().cloudId).toBe("hosted-ada");
  await cloudOnly.start();
  expect(cloudOnly.kinds()).toEqual(["cloudPerson", "cloudPhoto"]);
});

test.each([
  ["one half", { personFeeds: failure }, "partial"],
  ["the events", { personEvents: failure }, "partial"],
  [
    "both, one for want of access",
    { personActivity: failure, cloudLinkShow: grantMissing },
    "peopleGrantRequired",
  ],
  ["the photo", { cloudPhoto: failure }, null],
])("what is told when %s can't be loaded", async (_what, answers, error) => {
  const { start, state } = openProfile({ ...LINKED, ...answers });
  await start();
  expect([state().error, isProfileBusy(state())]).toEqual([error, false]);
});

test("a channel narrows everything and frees the conversation, a day narrows only the events", async () => {
  const { profile, start, state, asked, kinds } = openProfile({
    personFeeds: { items: [{ id: "f1", name: "Trip" }] },
  });
  await start();
  profile.filterFeed("f1");
  await setImmediate();
  expect(asked().filter((input) => "feed" in input && input.feed === "f1")).toHaveLength(2);
  profile.filterChannel("email");
  await setImmediate();
  expect(state().feed).toBeNull();
  expect(asked()).toContainEqual(expect.objectContaining({ kind: "personActivity", channel: "email" }));
  profile.selectDay("2026-12-24");
  expect(kinds()).toEqual(["personEvents"]);
});

test("replies for a former filter, and pages of a former list, are dropped", async () => {
  const waiting: ((reply: object) => void)[] = [];
  const { profile, start, state, answers } = openProfile({
    personFeeds: { items: [{ id: "f1" }], next_cursor: "2", identities: [{ kind: "email", value: "a@b" }] },
  });
  const stop = await start();
  answers.personFeeds = () => new Promise<object>((resolve) => waiting.push(resolve));
  void profile.local.loadMoreFeeds();
  void profile.local.loadMoreFeeds();
  for (const answer of waiting.splice(0)) answer({ items: [{ id: "f2" }], next_cursor: "3" });
  await setImmediate();
  expect(state().feeds).toMatchObject({ items: [{ id: "f1" }, { id: "f2" }], cursor: "3" });
  expect(state().identities).toEqual([]);

  profile.filterChannel("sms");
  profile.filterChannel("email");
  waiting[1]?.({ items: [{ id: "mail" }] });
  await setImmediate();
  waiting[0]?.({ items: [{ id: "sms" }] });
  await setImmediate();
  expect(state().feeds.items).toMatchObject([{ id: "mail" }]);

  profile.filterChannel("");
  stop();
  waiting[2]?.({ items: [{ id: "late" }] });
  await setImmediate();
  expect(state().feeds.items).toEqual([]);
});

test("why a photo can't be taken is told, so that the user chooses another", async () => {
  const cloudPhotoUpload = new Error("Invalid photo size");
  const { profile, start, state } = openProfile({ ...LINKED, cloudPhotoUpload });
  await start();
  await profile.cloud.mutate({ kind: "cloudPhotoUpload", id: "hosted-ada" });
  expect(state().error).toBe("photoTooLarge");
});

test("a contact that was created here is never created twice", async () => {
  const identity = { kind: "email", value: "ada@example.test", verified_at: "2026-01-01" };
  const { profile, start, state, answers, kinds } = openProfile({
    cloudPersonCreate: { data: { person: { id: "new" } } },
    cloudPerson: failure,
  });
  await start();
  kinds();
  await profile.cloud.createContact();
  expect(state().error).toBe("updateFailed");
  expect(kinds()).toEqual(["person", "cloudPersonCreate", "cloudPerson", "cloudLinkShow", "cloudPeople"]);
  answers.cloudPerson = { data: { person: { id: "new", name: "Ada" } } };
  await profile.cloud.createContact();
  expect(kinds()).toEqual(["cloudPerson"]);

  await profile.cloud.addIdentity(identity);
  expect(kinds()).toEqual(["cloudPointAdd", "cloudPerson"]);
  profile.cloud.reviewMatch("hosted-ada");
  await setImmediate();
  kinds();
  await profile.cloud.addIdentity(identity);
  expect([state().error, kinds()]).toEqual([null, []]);
  await profile.cloud.createContact();
  expect([state().createdId, kinds()]).toEqual(["new", ["cloudPerson"]]);
});

test.each([
  ["who wrote", { chat_id: "sms:7", items: [{ sender: "+44 7700 900555" }] }],
  ["whom only the owner wrote to", { chat_id: "imessage:+447700900555", items: [{ sender: "me" }] }],
])("a contact gets the whole number of somebody %s long ago", async (_who, conversation) => {
  const { profile, start, state } = openProfile({
    personFeeds: { identities: [{ kind: "phone", value: "7700900555", verified_at: "2026-01-01" }] },
    person: { conversations: [conversation] },
    cloudPersonCreate: { data: { person: { id: "new" } } },
  });
  await start();
  await profile.cloud.createContact();
  expect(identityPoints(state())).toMatchObject([{ value: "+447700900555" }]);
});

test("a contact whose creation went unanswered is found again, also by another look at the person", async () => {
  const people = [{ id: "old", name: "Ada" }];
  const create = () => people.push({ id: `new ${people.length}`, name: "Ada" });
  const answers: Record<string, Answer> = {
    cloudPeople: () => ({ data: { people: [...people] } }),
    cloudPerson: ({ id }: { id: string }) => ({ data: { person: { id, name: "Ada" } } }),
    cloudPersonCreate() {
      create();
      throw new Error("offline");
    },
  };
  const open = () => openProfile(answers, undefined, "person:lost");
  const first = open();
  await first.start();
  await first.profile.cloud.createContact();
  expect(first.state()).toMatchObject({ createdId: "new 1", reviewed: { id: "new 1" }, error: null });

  const second = open();
  await second.start();
  await second.profile.cloud.createContact();
  expect([second.state().createdId, people.length]).toEqual(["new 1", 2]);

  // Removed elsewhere; and this time the service is gone for a while.
  people.pop();
  const third = open();
  await third.start();
  const { cloudPeople } = answers;
  answers.cloudPersonCreate = () => {
    create();
    answers.cloudPeople = failure;
    throw failure;
  };
  await third.profile.cloud.createContact();
  expect(third.state()).toMatchObject({ createdId: "", error: "updateFailed" });
  answers.cloudPeople = cloudPeople!;
  await third.profile.cloud.createContact();
  expect([third.state().createdId, people.length]).toEqual(["new 1", 2]);
});

test("the events of one day never pass for those of another", async () => {
  const { profile, start, state, answers } = openProfile({ personEvents: { items: [{ id: "e1" }] } });
  await start();
  expect(state().events.items).toHaveLength(1);
  answers.personEvents = failure;
  profile.selectDay("2026-12-24");
  await setImmediate();
  expect(state()).toMatchObject({ events: { items: [], cursor: "" }, error: "partial" });
});

test("a change that was made is not called a failure because a filter interrupted its reload", async () => {
  const { profile, start, state, answers } = openProfile({ ...LINKED });
  await start();
  let refuse = (_error: Error) => {};
  answers.cloudPerson = () =>
    new Promise((_resolve, reject) => {
      refuse = reject;
    });
  const changed = profile.cloud.mutate({ kind: "cloudPhotoRemove", id: "hosted-ada" });
  await setImmediate();
  answers.cloudPerson = LINKED.cloudPerson;
  profile.filterChannel("email");
  await setImmediate();
  refuse(failure);
  expect(await changed).toBe(true);
  expect(state().error).toBeNull();
});

/** A contact in the cloud that keeps what is added to it. */
function directory(points: object[], added: object = {}) {
  const person = { person: { id: "hosted-ada", name: "Ada" }, points: [...points] };
  return {
    points: person.points,
    answers: {
      ...LINKED,
      cloudPerson: () => ({ data: structuredClone(person) }),
      cloudPointAdd({ point }: { point: object }) {
        person.points.push({ id: "p2", verification: "unverified", ...point, ...added });
        return { data: { point: person.points.at(-1) } };
      },
      cloudPointRetire({ pointId }: { pointId: string }) {
        const index = person.points.findIndex((point) => "id" in point && point.id === pointId);
        if (index >= 0) person.points.splice(index, 1);
        return {};
      },
    },
  };
}

test.each([
  ["goes once the new one stands", {}, [{ id: "p2", value: "Ada@new.test", labels: ["work"] }], null],
  ["stays when the new one got its id", { id: "p1" }, [{ id: "p1" }, { id: "p1" }], "replaceFailed"],
  [
    "stays when the new one was changed",
    { value: "ada@new.test" },
    [{ id: "p1" }, { id: "p2" }],
    "replaceFailed",
  ],
  [
    "stays when the new one passes for verified",
    { verification: "verified" },
    [{ id: "p1" }, { id: "p2" }],
    "replaceFailed",
  ],
])("an address that is replaced %s", async (_what, added, points, error) => {
  const contact = directory([email], added);
  const { profile, start, state } = openProfile(contact.answers);
  await start();
  const old = state().cloud!.points[0] as CloudContactPoint;
  expect(await profile.cloud.replace(old, "  ", [])).toBe(false);
  expect(await profile.cloud.replace(old, " Ada@new.test ", ["work"])).toBe(error === null);
  expect(contact.points).toMatchObject(points);
  expect([state().error, isProfileBusy(state())]).toEqual([error, false]);
});

test("a detail whose answer was lost is there once, however often it is added", async () => {
  const contact = directory([email]);
  const details: object[] = [];
  const { points } = contact;
  let isAway = false;
  const answers: Record<string, Answer> = {
    ...contact.answers,
    cloudPerson() {
      if (isAway) throw failure;
      return {
        data: { person: { id: "hosted-ada", name: "Ada" }, points: [...points], details: [...details] },
      };
    },
    cloudPointAdd({ point }: { point: object }) {
      points.push({ id: `p${points.length + 1}`, ...point });
      throw failure;
    },
    cloudDetailAdd({ detail }: { detail: object }) {
      details.push({ id: `d${details.length}`, ...detail });
      isAway = true;
      throw failure;
    },
  };
  const { profile, start, state } = openProfile(answers);
  await start();
  const phone = { kind: "phone", label: "home", displayValue: "+1 555 010 0200" };
  expect([await profile.cloud.add(phone), state().error]).toEqual([true, null]);
  expect(state().cloud?.points).toHaveLength(2);

  // The service is gone for a while, and the user presses again once it is back.
  const birthday = { kind: "birthday", label: "", displayValue: "4 May" };
  expect([await profile.cloud.add(birthday), state().error]).toEqual([false, "updateFailed"]);
  isAway = false;
  expect(await profile.cloud.add(birthday)).toBe(true);
  expect([details.length, state().cloud?.details.length]).toEqual([1, 1]);

  // Somebody else adds the same number for another place meanwhile, and this one never gets there.
  answers.cloudPointAdd = () => {
    points.push({ id: "theirs", ...phone, value: phone.displayValue, labels: ["work"] });
    throw failure;
  };
  const again = { ...phone, label: "office" };
  expect(await profile.cloud.add(again)).toBe(false);
});

const listedAs = (review_state: string) => ({ items: [{ ...candidate, review_state }] });
test.each([
  ["is saved, then settled", {}, ["p1", "p2"], null],
  ["is taken back when the decision is refused", { personContactReview: failure }, ["p1"], "updateFailed"],
  [
    "stays when only the answer was lost",
    { personContactReview: failure, personContactCandidates: listedAs("accepted") },
    ["p1", "p2"],
    null,
  ],
  [
    "is taken back when it was rejected elsewhere",
    { personContactReview: failure, personContactCandidates: listedAs("rejected") },
    ["p1"],
    "updateFailed",
  ],
  [
    "stays when nobody can tell what was decided",
    { personContactReview: failure, personContactCandidates: { items: [] } },
    ["p1", "p2"],
    "updateFailed",
  ],
  [
    "takes no other with it when the contact has it under that one's id",
    { cloudPointAdd: { data: { point: { id: "p1" } } } },
    ["p1"],
    "updateFailed",
  ],
  [
    "is taken back when it can't be found",
    { cloudPointAdd: { data: { point: { id: "p3" } } } },
    ["p1"],
    "updateFailed",
  ],
])("an address seen in mails %s", async (_what, answers, ids, error) => {
  const contact = directory([email]);
  const { profile, start, state, kinds } = openProfile({
    ...contact.answers,
    personContactCandidates: { items: [candidate] },
    ...answers,
  });
  await start();
  kinds();
  await profile.reviewContact(contactCandidate.parse(candidate), "accept");
  expect(contact.points.map((point) => "id" in point && point.id)).toEqual(ids);
  expect(state().error).toBe(error);
  expect(kinds().includes("personContactReview")).toBe(!("cloudPointAdd" in answers));
});

test("an address that the contact has is not added again, and a rejected one changes no contact", async () => {
  const { profile, start, asked } = openProfile(LINKED);
  await start();
  asked();
  await profile.reviewContact(contactCandidate.parse({ ...candidate, value: "ADA@example.test" }), "accept");
  const review = { kind: "personContactReview", id: "person:ada", candidateId: "contact:1" };
  const accepted = asked();
  expect(accepted).toContainEqual({ ...review, decision: "accept", cloudPointId: "p1" });
  expect(accepted.some(({ kind }) => kind === "cloudPointAdd")).toBe(false);
  await profile.reviewContact(contactCandidate.parse(candidate), "reject");
  expect(asked()[0]).toEqual({ ...review, decision: "reject" });
});
