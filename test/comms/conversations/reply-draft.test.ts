// @vitest-environment happy-dom

import { conversationReply, mailReply } from "@renderer/comms/conversations/message";
import { createReplyDraft } from "@renderer/comms/conversations/reply-draft";
import type { DraftStatus } from "@renderer/comms/conversations/reply-rules";
import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";
import { beforeEach, expect, test, vi } from "vitest";

const KEY = "comms:reply:v1:owner:owner@example.test:t1:s1";
/**
 * Present in localStorage as long as nobody knows whether a save was carried out.
 */
const MARKER = `${KEY}:uncertain`;
const MAIL = {
  account_address: "Owner@example.test",
  thread_id: "t1",
  source_id: "s1",
  from: "Ada <ada@example.test>",
  subject: "Spring",
};

type Save = Extract<CommsRequest, { kind: "privateDraftSave" }>;
type Draft = { draftId: string; revision: string; bodyText: string; threadId: string };

/** "lost": carried out, but the answer is lost. "offline": nothing arrives. */
type Fault = "lost" | "offline" | "draft-conflict" | "sign-in-again" | "altered";

/**
 * Plays the mailbox service in memory. Tests change its drafts, isOffline and fault between calls,
 * and read saves to see what was sent.
 */
function createMailbox(...drafts: Draft[]) {
  const mailbox = { drafts, saves: [] as Save[], isOffline: false, fault: undefined as Fault | undefined };
  const envelope = (fields: object) => ({ schema_version: 2, operation: "", ...fields }) as CommsEnvelope;

  // A save must name the revision it is based on. For a new draft both the id and the revision are
  // undefined, so the comparison passes; for a draft that has been removed, "r1" meets undefined
  // and is a conflict. Ids and revisions count the recorded saves, so the first save gives d1 and
  // r1.
  function store({ draftId, expectedRevision, bodyText, threadId }: Save): Draft {
    const revision = `r${mailbox.saves.length}`;
    const draft = { draftId: draftId ?? `d${mailbox.saves.length}`, revision, bodyText, threadId };
    const known = mailbox.drafts.find((each) => each.draftId === draftId);
    if (known?.revision !== expectedRevision) throw new Error("draft-conflict");
    // The saved draft goes to the end, where a lookup takes it with at(-1).
    mailbox.drafts = [...mailbox.drafts.filter((each) => each !== known), draft];
    return draft;
  }

  async function request(input: CommsRequest): Promise<CommsEnvelope> {
    // Answered even when offline, so a reply can find its mailbox id and fail only at the draft.
    if (input.kind === "privateMailboxes") {
      const mailboxes = [{ id: "m1", address: "owner@example.test", connected: true }];
      return envelope({ ownerAccountId: "owner", data: { mailboxes } });
    }
    if (mailbox.isOffline) throw new Error("offline");
    if (input.kind !== "privateDraftSave")
      return envelope({ data: { draft: mailbox.drafts.at(-1) ?? null } });
    const { fault } = mailbox;
    // Recorded before the faults below strike, so refused saves count as sent. With isOffline set,
    // nothing gets this far.
    mailbox.saves.push(input);
    if (fault === "offline" || fault === "draft-conflict") throw new Error(`Refused: ${fault}`);
    if (fault === "sign-in-again") throw new Error(fault);
    const draft = store(input);
    // The draft is stored by now, and only the answer is lost.
    if (fault === "lost") throw new Error("time-out");
    return envelope({ data: { draft: fault === "altered" ? { ...draft, bodyText: "" } : draft } });
  }
  // Adds request to the same object instead of a copy, so that it sees what a test changes later.
  return Object.assign(mailbox, { request });
}

type Mailbox = ReturnType<typeof createMailbox>;

const readOwner = async () => "owner";

/**
 * Opens a reply and returns once the first look into the mailbox is over. It waits for the mailbox
 * id, so it suits only services that list their mailboxes. Each call makes a new reply, and what
 * two of them share comes from localStorage, the mailbox and the module.
 */
async function openReply({ request }: Mailbox, mail: object = MAIL) {
  const reply = createReplyDraft(mailReply.parse({ ...MAIL, ...mail }), request, readOwner);
  const close = reply.open();
  const { getState } = reply.store;
  await vi.waitFor(() => expect(getState().mailboxId).toBe("m1"));
  // One turn of the timers lets the draft lookup that follows the mailbox id settle, so the status
  // read next is no passing one.
  await new Promise((resolve) => setTimeout(resolve));
  return { ...reply, close, now: getState, status: () => getState().status };
}

const draft = (bodyText: string, draftId = "d0", revision = "r0") => ({
  draftId,
  revision,
  bodyText,
  threadId: "t1",
});

// The stubs must go first: one test puts a localStorage without a clear method in place, and
// clearing that would throw.
beforeEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

// The text kept here is weighed against the mailbox. A marker with no draft to be found stays
// uncertain; a draft with the same text proves the save and removes the marker; a different text
// is a conflict and leaves the marker. Without a kept text the draft is simply taken over.
test.each<{
  kept?: string;
  marked?: boolean;
  drafts?: Draft[];
  status: DraftStatus;
  text: string;
  marker: boolean;
}>([
  { status: "local", text: "", marker: false },
  { kept: "Yes", status: "local", text: "Yes", marker: false },
  { kept: "Yes", marked: true, status: "uncertain", text: "Yes", marker: true },
  { drafts: [draft("Yes")], status: "saved", text: "Yes", marker: false },
  { kept: "Yes", marked: true, drafts: [draft("Yes")], status: "saved", text: "Yes", marker: false },
  { kept: "No", marked: true, drafts: [draft("Yes")], status: "conflict", text: "No", marker: true },
])(
  "opening: $status with $kept kept here, marked: $marked",
  async ({ kept, marked, drafts = [], ...expected }) => {
    if (kept) localStorage.setItem(KEY, kept);
    if (marked) localStorage.setItem(MARKER, "2027-02-10T09:00:00.000Z");
    const { now } = await openReply(createMailbox(...drafts));
    const marker = localStorage.getItem(MARKER) !== null;
    expect({ status: now().status, text: now().text, marker }).toEqual(expected);
  },
);

// A lost or altered answer still ends as saved, because the draft is found in the mailbox
// afterwards. If nothing is found the outcome stays uncertain.
test.each<{ fault?: Fault; status: DraftStatus; drafts: number }>([
  { status: "saved", drafts: 1 },
  { fault: "lost", status: "saved", drafts: 1 },
  { fault: "altered", status: "saved", drafts: 1 },
  { fault: "offline", status: "uncertain", drafts: 0 },
  { fault: "draft-conflict", status: "conflict", drafts: 0 },
])("a save that meets $fault ends $status, sent once", async ({ fault, status, drafts }) => {
  const mailbox = createMailbox();
  const reply = await openReply(mailbox);
  reply.edit("Yes");
  mailbox.fault = fault;
  await reply.save();
  // The second save must not create a second draft, whatever the first one came to.
  await reply.save();
  expect(reply.status()).toBe(status);
  expect(mailbox.drafts).toHaveLength(drafts);
  // A save without a draftId asks for a new draft, so this counts the attempts to create one.
  expect(mailbox.saves.filter(({ draftId }) => !draftId)).toHaveLength(1);
  expect(localStorage.getItem(MARKER) !== null).toBe(status === "uncertain");
});

// A refusal for want of a sign-in is a clear no. The save therefore leaves no uncertainty, and the
// next one goes through without the user having to look first.
test("whoever is signed out by then saves once they are back, with nothing to look for in the mailbox", async () => {
  const mailbox = createMailbox();
  const reply = await openReply(mailbox);
  reply.edit("Yes");
  mailbox.fault = "sign-in-again";
  await reply.save();
  expect(reply.now()).toMatchObject({ status: "unavailable", grantRequired: true, text: "Yes" });
  mailbox.fault = undefined;
  await reply.save();
  expect([reply.status(), mailbox.drafts.length]).toEqual(["saved", 1]);
});

test("a saved reply is changed under its revision, and never over what somebody else wrote", async () => {
  const mailbox = createMailbox();
  const reply = await openReply(mailbox);
  reply.edit("One");
  await reply.save();
  reply.edit("Two");
  expect(reply.status()).toBe("local");
  await reply.save();
  // The first save gave d1 and r1, and the second names both.
  expect(mailbox.saves[1]).toMatchObject({ draftId: "d1", expectedRevision: "r1", bodyText: "Two" });

  // The draft may have a newer revision, be replaced by another one, or be gone.
  for (const elsewhere of [[draft("Theirs", "d1", "r9")], [draft("Theirs", "d7")], []]) {
    mailbox.drafts = elsewhere;
    const saves = mailbox.saves.length;
    reply.edit("Three");
    await reply.save();
    expect(reply.status()).toBe("conflict");
    // No save was sent, so the difference was found by looking before writing.
    expect(mailbox.saves).toHaveLength(saves);

    // Choosing the own text accepts the mailbox as it is now as the new basis, so the next save
    // may write over it.
    await reply.choose("own");
    expect([reply.status(), reply.now().text]).toEqual(["local", "Three"]);
    await reply.save();
    expect(mailbox.drafts.map(({ bodyText }) => bodyText)).toEqual(["Three"]);
  }
});

// The reply has to remember across closing which revision its text is based on. Only then can its
// own older draft be told from a change made elsewhere.
test("a saved reply that was written on can be saved again later, unless the draft has changed since", async () => {
  const mailbox = createMailbox();
  const first = await openReply(mailbox);
  first.edit("One");
  await first.save();
  first.edit("One, two");
  first.close();

  const second = await openReply(mailbox);
  // The mailbox still holds "One", but that is the reply's own last save and so no conflict.
  expect([second.status(), second.now().text]).toEqual(["local", "One, two"]);
  await second.save();
  expect(mailbox.drafts).toEqual([draft("One, two", "d1", "r2")]);
  second.edit("One, two, three");
  second.close();

  // Not even who saves before the mailbox was asked meets a conflict.
  mailbox.isOffline = true;
  // The draft lookup fails, so this reply starts without knowing what the mailbox holds.
  const third = await openReply(mailbox);
  expect(third.status()).toBe("unavailable");
  mailbox.isOffline = false;
  await third.save();
  // The same draft in its third revision: the late save changed it and didn't create another.
  expect(mailbox.drafts).toEqual([draft("One, two, three", "d1", "r3")]);
  third.edit("One, two, three, four");
  third.close();

  // Revision r9 comes from none of these saves, so the draft was changed elsewhere.
  mailbox.drafts = [draft("Theirs", "d1", "r9")];
  const fourth = await openReply(mailbox);
  expect(fourth.status()).toBe("conflict");
  await fourth.choose("own");
  fourth.close();
  // The decision for the own text outlives closing, and the user isn't asked again.
  expect((await openReply(mailbox)).now()).toMatchObject({ status: "local", text: "One, two, three, four" });
});

test("a reply is written and kept while the service is out of reach", async () => {
  localStorage.setItem(KEY, "Yes");
  const mailbox = createMailbox();
  // While this text is set, every request fails with it, even the one for the mailboxes. openReply
  // would wait in vain for the mailbox id, so the reply is opened by hand.
  let failure = "disconnected";
  const request = async (input: CommsRequest) => {
    if (failure) throw new Error(failure);
    return mailbox.request(input);
  };
  const reply = createReplyDraft(mailReply.parse(MAIL), request, readOwner);
  const now = reply.store.getState;
  const unavailable = { status: "unavailable", text: "Yes" };
  reply.open();
  // "disconnected" means that access has to be granted again, while "offline" below is a matter of
  // waiting. Both leave the kept text in place.
  await vi.waitFor(() =>
    expect(now()).toMatchObject({ ...unavailable, isOffline: false, grantRequired: true }),
  );
  failure = "offline";
  reply.open();
  await vi.waitFor(() =>
    expect(now()).toMatchObject({ ...unavailable, isOffline: true, grantRequired: false }),
  );
  reply.edit("Yes, please");
  // Editing writes to localStorage at once and needs no service.
  expect(localStorage.getItem(KEY)).toBe("Yes, please");

  failure = "";
  // Opening again is also the way to retry, and it keeps what was written in the meantime.
  reply.open();
  await vi.waitFor(() => expect(now()).toMatchObject({ status: "local", text: "Yes, please" }));
  await reply.save();
  expect(mailbox.drafts.map(({ bodyText }) => bodyText)).toEqual(["Yes, please"]);
});

// Text that equals the last save has nothing to lose when its draft disappears, for instance
// because it was sent. Text written since then exists only here, so it stays as a local reply.
test("a reply that has left the mailbox is gone, unless the user has written on", async () => {
  const mailbox = createMailbox();
  const saved = await openReply(mailbox);
  saved.edit("Yes");
  await saved.save();
  mailbox.drafts = [];
  expect((await openReply(mailbox)).status()).toBe("gone");
  mailbox.isOffline = true;
  const reply = await openReply(mailbox);
  reply.edit("Yes, please");
  mailbox.isOffline = false;
  reply.open();
  await vi.waitFor(() => expect(reply.status()).toBe("local"));
});

test("a begun reply is found from a later mail of its thread, until the user has written there", async () => {
  // Times are given in minutes from now, so that mails can lie before or after the moment the
  // reply is written.
  const threadOf = (...mails: [source_id: string, minutes: number, from_me?: boolean][]) => {
    const at = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
    const items = mails.map(([source_id, minutes, from_me]) => ({ source_id, at: at(minutes), from_me }));
    return conversationReply.parse({ conversation: { items } }).conversation.items;
  };
  const mailbox = createMailbox();
  (await openReply(mailbox)).edit("Yes");
  const later = await openReply(mailbox, { source_id: "s3" });
  const thread = threadOf(["s1", -9], ["s2", -8, true], ["s3", 1]);
  // The user's own mail s2 is later than s1 but older than the begun text, so the reply to s1 is
  // still open.
  expect(later.findEarlier(thread)).toBe(thread[0]);
  // s4 is from the user and later than the begun text, so the thread counts as answered.
  expect(later.findEarlier([...thread, ...threadOf(["s4", 2, true])])).toBeUndefined();
});

test("a conflict can be ended with the mailbox's text, but not while the mailbox is out of reach", async () => {
  localStorage.setItem(KEY, "Mine");
  const mailbox = createMailbox(draft("Theirs"));
  const reply = await openReply(mailbox);
  mailbox.isOffline = true;
  // The mailbox's text can't be fetched, so the conflict and the own text stay as they are, and
  // the reply isn't left busy.
  await reply.choose("mailbox");
  expect(reply.now()).toMatchObject({ status: "conflict", text: "Mine", isUnreachable: true, busy: false });
  mailbox.isOffline = false;
  await reply.choose("mailbox");
  expect(reply.now()).toMatchObject({ status: "saved", text: "Theirs", isUnreachable: false });
  // The chosen text also replaces the one kept on this computer. Otherwise the conflict would be
  // back at the next opening.
  expect(localStorage.getItem(KEY)).toBe("Theirs");
});

test("an uncertain save blocks the next one until the user has looked, also where the mailbox was out of reach", async () => {
  const mailbox = createMailbox();
  const first = await openReply(mailbox);
  first.edit("Yes");
  // The save throws before it is recorded. The reply can't tell this from a lost answer and has to
  // assume that the draft may exist.
  mailbox.isOffline = true;
  await first.save();
  expect(first.status()).toBe("uncertain");
  first.close();

  const second = await openReply(mailbox);
  // Being out of reach hides the uncertainty, but the marker is still kept.
  expect(second.status()).toBe("unavailable");
  mailbox.isOffline = false;
  await second.save();
  // Saving first looks into the mailbox. It finds the marker but no draft, so it turns uncertain
  // and sends nothing.
  expect([second.status(), mailbox.saves.length]).toEqual(["uncertain", 0]);
  // The user says that there is no such draft, which lifts the block.
  second.denyDraft();
  await second.save();
  expect([second.status(), mailbox.drafts.length]).toEqual(["saved", 1]);
  expect(localStorage.getItem(MARKER)).toBeNull();

  // The draft of an earlier save is no other one.
  second.edit("Yes, please");
  mailbox.isOffline = true;
  await second.save();
  mailbox.isOffline = false;
  // The mailbox still holds d1 with "Yes". The denial concerns only the last attempt, so the next
  // save changes d1 and meets no conflict.
  second.denyDraft();
  await second.save();
  expect([second.status(), mailbox.drafts.map(({ bodyText }) => bodyText)]).toEqual([
    "saved",
    ["Yes, please"],
  ]);
});

test("a mail that is closed and opened again during a save waits for it", async () => {
  const mailbox = createMailbox();
  const first = await openReply(mailbox);
  first.edit("Yes");
  // Not awaited, so closing and opening happen while the save is under way.
  void first.save();
  first.close();
  // openReply would return too late to see the first states, so the store is watched from before
  // the opening.
  const second = createReplyDraft(mailReply.parse(MAIL), mailbox.request, readOwner);
  const seen = new Set<DraftStatus>();
  second.store.subscribe(({ status }) => seen.add(status));
  second.open();
  await vi.waitFor(() => expect(second.store.getState().status).toBe("saved"));
  // The marker is already set during a save. A reply that didn't wait for the running one would
  // take it for the trace of a failed save.
  expect(seen).not.toContain("uncertain");
  expect(mailbox.saves).toHaveLength(1);
});

test("a window that ends during a save leaves the next one uncertain of it", async () => {
  const mailbox = createMailbox();
  const { request } = mailbox;
  // The save never settles, as when the window closes before the answer. Other requests go
  // through.
  const hanging = async (input: CommsRequest) =>
    input.kind === "privateDraftSave" ? new Promise<CommsEnvelope>(() => {}) : request(input);
  // A mail of its own gives this test a key of its own, since its save never ends.
  const mail = { ...MAIL, source_id: "s2" };
  const first = await openReply({ ...mailbox, request: hanging }, mail);
  first.edit("Yes");
  void first.save();
  await vi.waitFor(() => expect(first.status()).toBe("syncing"));

  // A freshly loaded module knows nothing of the running save, like a new window. Just
  // localStorage carries over, so the marker must have been written before the save was sent.
  vi.resetModules();
  const next = await import("@renderer/comms/conversations/reply-draft");
  const second = next.createReplyDraft(mailReply.parse(mail), request, readOwner);
  second.open();
  await vi.waitFor(() => expect(second.store.getState()).toMatchObject({ mailboxId: "m1", text: "Yes" }));
  await second.save();
  expect([second.store.getState().status, mailbox.saves]).toEqual(["uncertain", []]);
});

test("what this computer refuses to keep stays in the box, and counts as not kept", async () => {
  const reply = await openReply(createMailbox());
  const full = () => {
    throw new DOMException("full", "QuotaExceededError");
  };
  // Replaced only after opening, so that the edit alone meets the full storage.
  vi.stubGlobal("localStorage", { getItem: () => null, setItem: full });
  reply.edit("Yes");
  // The text survives in the store, and isKept tells the user that closing would lose it.
  expect(reply.now()).toMatchObject({ text: "Yes", isKept: false, status: "local" });
});

test("a reply that the mailbox would refuse, or that would leave recipients out, is not sent", async () => {
  const many = Array.from({ length: 21 }, (_, n) => `p${n}@example.test`).join(", ");
  // A header that was cut at 1,000 characters ends in the middle of the list, and a reply to it
  // would silently leave out whoever followed.
  const cutOff = many.replaceAll("p", "Somebody with a long name of their own p").slice(0, 1_000);
  const mailbox = createMailbox();
  // A subject of 497 characters becomes 501 with "Re: " in front. In all three cases the problem
  // is known before saving, so the reply stays local and the mailbox receives nothing.
  for (const [mail, problem] of [
    [{ cc: many }, "recipients"],
    [{ to: cutOff }, "recipients"],
    [{ subject: "x".repeat(497) }, "subject"],
  ] as const) {
    const reply = await openReply(mailbox, mail);
    reply.edit("Yes");
    await reply.save();
    expect([reply.problem, reply.status(), mailbox.saves.length]).toEqual([problem, "local", 0]);
  }
});
