/*
 * Checks how a client share behaves without rendering it: requests go to a table of answers, and
 * the tests read the store's state and the list of what was asked. A test reviews the conversation
 * first, which loads the catalog and preview, and then chooses, confirms, syncs or detaches.
 * Several tests change an answer or hold it back between two steps, to show which reply wins when
 * they overlap.
 */
import { setImmediate } from "node:timers/promises";
import { conversation } from "@renderer/comms/conversations/conversation";
import { attachedShares, createClientShare, shareProvider } from "@renderer/comms/sharing/client-share";
import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";
import { expect, test } from "vitest";

const GROUP = conversation.parse({
  id: "c",
  channel: "whatsapp",
  chat_id: "whatsapp:12@g.us",
  account: "phone",
});
const shares = [{ id: "s1", sourceChatId: GROUP.chat_id, sourceAccountId: "phone" }];
/**
 * Gives p0 "Dunn Family", p1 "dunn family" and p2 "Moreau". The first two differ only in case, so
 * a match that ignored case would take p1 for the group's client.
 */
const engagements = ["Dunn Family", "dunn family", "Moreau"].map((whatsappGroupName, index) => ({
  partnerId: `p${index}`,
  whatsappGroupName,
}));

/** The group, where each kind of request is answered as given. */
function openShare(answers: Record<string, object | Promise<object>>) {
  const asked: string[] = [];
  const share = createClientShare(GROUP, "whatsapp", async ({ kind }: CommsRequest) => {
    asked.push(kind.replace("clientConversation", ""));
    // The answer is looked up when the request is made, so a test can replace it midway. Awaiting
    // it lets a test pass a promise that it settles later or that rejects.
    return (await answers[kind.replace("clientConversation", "")]) as CommsEnvelope;
  });
  return { share, answers, asked, state: share.store.getState };
}

test.each([
  ["whatsapp", "whatsapp:12@g.us", "whatsapp"],
  ["whatsapp", "whatsapp:12@s.whatsapp.net", undefined],
  ["email", "email:work:t1", "email"],
  ["gmail", "email:work:t1", undefined],
  ["rcs", "+15550100200", "imessage"],
  ["sms", "two words", undefined],
  ["imessage", "a".repeat(321), undefined],
])("a chat of %s named %s is shared as %s", (channel, chat_id, provider) => {
  expect(shareProvider(conversation.parse({ channel, chat_id }))).toBe(provider);
});

test("a group is shared only with the client that names it, and only while that is approved", async () => {
  const { share, asked, state } = openShare({
    Catalog: { engagements },
    Preview: { preview: { chatName: "Dunn Family" } },
    Attach: { syncPending: true },
  });
  await share.review();
  asked.length = 0;
  // Here the approval comes before the choice, and choosing takes it back, so even p0, whose name
  // matches, isn't sent. After the loop p1 is approved in the right order and is still held back,
  // because its name differs in case.
  for (const partnerId of ["p1", "p0"]) {
    share.confirm(true);
    share.choose(partnerId);
    await share.attach();
  }
  share.choose("p1");
  share.confirm(true);
  await share.attach();
  expect(asked).toEqual([]);
  share.choose("p0");
  share.confirm(true);
  await share.attach();
  // Only the last attempt reaches the host, and the catalog is read again after it. The approval
  // is used up by then.
  expect(asked).toEqual(["Attach", "Catalog"]);
  expect(state()).toMatchObject({ confirmed: false, notice: "initialPending", busy: false });
});

test("an old sync doesn't bring back a share that was removed", async () => {
  let answerSync = (_reply: object) => {};
  const synced = new Promise<object>((resolve) => {
    answerSync = resolve;
  });
  const { share, answers, state } = openShare({
    Catalog: { shares },
    Preview: {},
    Sync: synced,
    Detach: {},
  });
  await share.review();
  expect(attachedShares(GROUP, state().catalog)).toHaveLength(1);
  expect(attachedShares({ ...GROUP, account: "other" }, state().catalog)).toEqual([]);
  // Not awaited, because its answer is given only after the detach; waiting here would never end.
  void share.sync();
  answers.Catalog = { shares: [] };
  share.confirmRemoval(true);
  await share.detach("s1");
  answerSync({ shares, failed: 1 });
  // Nothing else waits for the sync, so this gives its remaining promise callbacks a turn before
  // the state is read.
  await setImmediate();
  // The late reply still lists s1. Its failure is reported, but its list doesn't replace the
  // newer, empty one.
  expect(state()).toMatchObject({ catalog: { shares: [] }, notice: "syncFailed" });
});

test("a sync is complete only where the share on the screen was sent", async () => {
  const { share, answers, state } = openShare({ Catalog: { shares }, Preview: {} });
  await share.review();
  // The notice follows the share itself and not the mere fact of a reply: without lastSyncAt it
  // has failed, with one it is complete, and when the share is gone there is nothing to report.
  for (const [reply, notice] of [
    [{ shares }, "syncFailed"],
    [{ shares: shares.map((each) => ({ ...each, lastSyncAt: "2026-05-01" })) }, "syncComplete"],
    [{ shares: [] }, null],
  ] as const) {
    answers.Sync = reply;
    await share.sync();
    expect(state().notice).toBe(notice);
  }
});

test("the consent stays while it is unknown what became of it", async () => {
  const { share, answers, state } = openShare({ Catalog: { shares }, Preview: {}, Detach: {} });
  await share.review();
  share.confirmRemoval(true);
  // The removal is answered, but the catalog read that would confirm it fails, so the user's
  // consent is kept for another try.
  answers.Catalog = Promise.reject(new Error("offline"));
  await share.detach("s1");
  expect(state()).toMatchObject({ removeConfirmed: true, error: "offline", notice: null, busy: false });
});
