// @vitest-environment happy-dom

import { createSnapshotStore } from "@renderer/pages/snapshot-store";
import { LastReads } from "@renderer/records/last-reads";
import { noteOpenForm } from "@renderer/util/open-forms";
import type { ChangeReason } from "@renderer/util/read-lifecycle";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import { createEmitter } from "@shared/util/emitter";
import { contentSnapshot } from "@test/support/content";
import { expect, onTestFinished, test, vi } from "vitest";

type Get = OruDesktop["content"]["get"];

/**
 * A good reply with a snapshot of this revision. With an account it belongs to a hosted store,
 * without one to a local store.
 */
const revision = (number: number, hosted?: string) => ({
  ok: true as const,
  value: contentSnapshot({
    revision: number,
    ...(hosted && { hosted: { accountId: hosted } as HostedBinding }),
  }),
});

/** Each read waits until the test answers it. */
function followStore(workspaceId = "w", lastReads = new LastReads(), isEnough = false) {
  const content = createEmitter<[string]>();
  const records = createEmitter<[string, ChangeReason]>();
  // Kept in the order of the reads, so answers[0] belongs to the first read after follow(), and a
  // test can answer them late or out of turn.
  const answers: ((reply: Awaited<ReturnType<Get>>) => void)[] = [];
  vi.stubGlobal("oruDesktop", {
    content: { get: () => new Promise((resolve) => answers.push(resolve)), onChanged: content.on },
    zol: { onChanged: records.on },
  });
  // Sharing one LastReads between calls plays a user who leaves the pages and comes back.
  const { store, run, runAnew, follow } = createSnapshotStore(workspaceId, lastReads, () => isEnough);
  const stop = follow();
  onTestFinished(stop);
  async function answer(read: number, reply: Awaited<ReturnType<Get>>) {
    answers[read]?.(reply);
    // Gives the store two turns to take in the reply before the test looks at its state.
    await Promise.resolve();
    await Promise.resolve();
  }
  return { answers, answer, content, records, run, runAnew, stop, state: store.getState };
}

test("a slow reply never replaces a newer state, unless it comes from another account", async () => {
  const { answer, run, state, content } = followStore();
  // The first read is still open when the change brings revision 5, so its reply with 4 is out of
  // date and dropped.
  await run(async () => revision(5));
  await answer(0, revision(4));
  expect(state().snapshot?.revision).toBe(5);
  content.emit("w");
  // Numbers of different accounts can't be compared, so 3 replaces 5 here.
  await answer(1, revision(3, "mara"));
  expect(state().snapshot).toMatchObject({ revision: 3, hosted: { accountId: "mara" } });
});

test("another store in the workspace's folder is shown, though it had fewer changes", async () => {
  const { answer, state, content } = followStore();
  await answer(0, revision(5));
  content.emit("w");
  // This read began after revision 5 was shown, so its lower number is no late reply but the
  // present state of the folder.
  await answer(1, revision(2));
  expect(state().snapshot?.revision).toBe(2);
});

test("only changes of this workspace are read, and another connection clears the screen", async () => {
  const { answers, answer, content, records, stop, state } = followStore();
  await answer(0, revision(1, "mara"));
  content.emit("other");
  expect(answers).toHaveLength(1);
  content.emit("");
  expect(answers).toHaveLength(2);
  records.emit("w", "content");
  expect(state().snapshot?.revision).toBe(1);
  // A changed connection counts even for another workspace, while changed content of this one's
  // records leaves the snapshot alone.
  records.emit("other", "connection");
  expect(state().snapshot).toBeNull();
  // This read began before the connection changed, so its reply may belong to the old account and
  // is dropped.
  await answer(1, revision(2));
  expect(state().snapshot).toBeNull();
  stop();
  // The read that the new connection started is answered only after stop(), and changes nothing
  // any more.
  await answer(2, revision(2));
  expect(state().snapshot).toBeNull();
});

test("hosted pages are read again when the user comes back, and only why a change was refused stays", async () => {
  const { answers, answer, run, state } = followStore();
  await answer(0, revision(1));
  // The snapshot is local, so coming back to the window starts no read. The next change makes it
  // hosted, and from then on it does.
  window.dispatchEvent(new Event("focus"));
  expect(answers).toHaveLength(1);
  await run(async () => revision(2, "mara"));
  await run(async () => ({ ok: false, error: "limit" }));
  window.dispatchEvent(new Event("focus"));
  await answer(1, revision(3, "mara"));
  // A good read doesn't explain away why the change was refused, so "limit" stays. "offline" is
  // about reaching the service, which the next good read disproves.
  expect(state()).toMatchObject({ snapshot: { revision: 3 }, error: "limit" });
  await run(async () => ({ ok: false, error: "offline" }));
  window.dispatchEvent(new Event("focus"));
  await answer(2, revision(3, "mara"));
  expect(state().error).toBeNull();
});

test("the personal space is read again after a change of the workspace that files documents there", async () => {
  const { answers, answer, content, state } = followStore("personal-content");
  await answer(0, revision(1, "mara"));
  // For an ordinary workspace a change of another id starts no read, as tested above. The personal
  // space has to listen to others, too.
  content.emit("w");
  expect(answers).toHaveLength(2);
  await answer(1, revision(2, "mara"));
  expect(state().snapshot?.revision).toBe(2);
});

test("what a form was opened on stays until it is closed", async () => {
  const { answer, records, state } = followStore();
  await answer(0, revision(1, "mara"));
  // While a form is open, neither the new connection nor the refused read may clear the pages
  // under it. Closing the form makes up for that.
  const closeForm = noteOpenForm();
  records.emit("w", "connection");
  await answer(1, { ok: false, error: "access-denied" });
  expect(state()).toMatchObject({ snapshot: { revision: 1 }, error: "access-denied" });
  closeForm();
  expect(state().snapshot).toBeNull();

  await answer(2, revision(2, "mara"));
  const closeNext = noteOpenForm();
  records.emit("w", "connection");
  await answer(3, revision(3, "mara"));
  // This time the read under the open form went well, so closing it leaves the new pages instead
  // of clearing them.
  closeNext();
  expect(state().snapshot?.revision).toBe(3);
});

test("whoever comes back in an outage finds the hosted pages as they were last read, unless the connection changed", async () => {
  const lastReads = new LastReads();
  const offline = { ok: false, error: "offline" } as const;
  // Opens the store anew with the same memory, lets its first read fail, and tells what is on the
  // screen.
  async function comeBack(workspaceId: string) {
    const { answer, stop, state } = followStore(workspaceId, lastReads);
    await answer(0, offline);
    stop();
    return [state().snapshot?.revision, state().error];
  }

  for (const id of ["w", "personal-content", "local"]) {
    const { answer, run, stop } = followStore(id, lastReads);
    await answer(0, revision(1, id === "local" ? undefined : "mara"));
    // The change has to be remembered as well as the read; otherwise revision 1 would come back
    // instead of 2.
    await run(async () => revision(2, id === "local" ? undefined : "mara"));
    stop();
  }
  expect(await comeBack("w")).toEqual([2, "offline"]);
  expect(await comeBack("personal-content")).toEqual([2, "offline"]);
  // Pages without a hosted account aren't kept, so here an outage leaves the screen empty.
  expect(await comeBack("local")).toEqual([undefined, "offline"]);

  // The personal space can hang on the connection of any workspace, so it is forgotten, while "w"
  // keeps its pages.
  lastReads.change("other", "connection");
  expect(await comeBack("personal-content")).toEqual([undefined, "offline"]);
  expect(await comeBack("w")).toEqual([2, "offline"]);
  const { answer, stop } = followStore("w", lastReads);
  // A refusal also erases what was remembered, so a later outage can't bring back pages that the
  // user has lost.
  await answer(0, { ok: false, error: "access-removed" });
  stop();
  expect(await comeBack("w")).toEqual([undefined, "offline"]);
});

test("whoever comes back finds the hosted pages at once, but none that are being changed, or refused by now", async () => {
  const lastReads = new LastReads();
  const { answer, run, stop } = followStore("w", lastReads);
  await answer(0, revision(1, "mara"));
  stop();
  // Reads the state without following, so it shows what a store begins with before any read. With
  // isEnough false it begins empty.
  const first = (isEnough = true) =>
    createSnapshotStore("w", lastReads, () => isEnough).store.getState().snapshot?.revision;
  expect([first(), first(false)]).toEqual([1, undefined]);
  await run(async () => {
    // While a change is under way the remembered pages may be out of date already, so a new store
    // doesn't start with them. Its result, revision 2, is remembered afterwards.
    expect(first()).toBeUndefined();
    return revision(2, "mara");
  });
  const again = followStore("w", lastReads, true);
  expect(again.state().snapshot?.revision).toBe(2);
  await again.answer(0, { ok: false, error: "access-removed" });
  expect(again.state().snapshot).toBeNull();
});

test("one change at a time; a second one is refused without a word", async () => {
  const { run, state } = followStore();
  const second = vi.fn(async () => revision(2));
  // Not awaited, so the store is still busy when the second change comes. That one gets false, and
  // its function is never called.
  const first = run(async () => ({ ok: false, error: "conflict" }));
  expect(await run(second)).toBe(false);
  expect(second).not.toHaveBeenCalled();
  expect(await first).toBe(false);
  expect(state()).toMatchObject({ error: "conflict", busy: false });

  // The value is true and no snapshot, which the store reports as a saved backup. The next change
  // resets that.
  expect(await run(async () => ({ ok: true, value: true }))).toBe(true);
  expect(state()).toMatchObject({ error: null, backupSaved: true });
  // A promise that rejects has no code of its own to show, so it is told as "storage" and doesn't
  // reach the caller as an error.
  expect(await run(() => Promise.reject(new Error("gone")))).toBe(false);
  expect(state()).toMatchObject({ error: "storage", backupSaved: false });
});

test("what somebody else has done is read before the next try, and told as the reason", async () => {
  const { answers, answer, runAnew, state } = followStore();
  await answer(0, revision(1, "mara"));
  const refused = async () => ({ ok: false as const, error: "invalid" });
  // The first round finds revision 2 in place of 1, so the reason told is "changed". The second
  // finds 2 again, so nobody else was at work and the refusal's own "invalid" is told.
  for (const error of ["changed", "invalid"]) {
    const read = answers.length;
    const done = runAnew(refused);
    // runAnew can't end until its read is answered, so the test waits for that read to begin
    // before it awaits the result.
    await vi.waitFor(() => expect(answers).toHaveLength(read + 1));
    await answer(read, revision(2, "mara"));
    expect(await done).toBe(false);
    expect(state()).toMatchObject({ snapshot: { revision: 2 }, error });
  }
});
