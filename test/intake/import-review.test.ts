// @vitest-environment happy-dom

import { useFileIntake } from "@renderer/intake/file-intake";
import { createImportReview } from "@renderer/intake/wizard/import-review";
import { moveTo } from "@renderer/intake/wizard/review-items";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { IntakeReview } from "@shared/intake/channels";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { createEmitter } from "@shared/util/emitter";
import { hostedBinding } from "@test/support/fake-connections";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { intakeBatch, intakeItem } from "./sample-batch";

const ok = <Value>(value: Value) => ({ ok: true as const, value });
const refused = { ok: false as const, error: "conflict" };

/**
 * The given fields come last and so replace the default destination.
 */
const itemOf = (id: string, fields: Partial<IntakeItem> = {}) =>
  intakeItem(id, { destination: { kind: "private", pageId: "home", title: "Home" }, ...fields });

const CONNECTED: HostedConnection = {
  binding: hostedBinding("store"),
  workspaceName: "Harbour",
  availability: "connected",
  storageAvailable: true,
  checkedAt: 1,
  capabilities: [],
};

/** A host with one batch. What it answers can be changed at any time. */
function openReview(initial: Partial<IntakeBatch> = {}, isPicked = true) {
  const changes = createEmitter<[string]>();
  const connections = createEmitter<[string]>();
  const host = {
    connection: CONNECTED as HostedConnection | null,
    batch: intakeBatch([itemOf("a"), itemOf("b")], initial),
    // The batch is replaced before the event goes out, because a listener that reads at once is
    // answered from `host.batch`.
    change(fields: Partial<IntakeBatch>) {
      host.batch = { ...host.batch, ...fields, revision: host.batch.revision + 1 };
      changes.emit("ws");
    },
  };
  const answer = async () => ok(host.batch);
  const intake = {
    start: vi.fn(async () => ok(isPicked ? host.batch : null)),
    read: vi.fn(answer),
    review: vi.fn(async (_id: string, { items, ai = true }: IntakeReview) => {
      // Decisions are matched to items by position, so the review has to send all of them in the
      // host's order. The revision rises by one, but no change is announced.
      const reviewed = host.batch.items.map((item, index) => ({ ...item, ...items[index] }));
      host.batch = { ...host.batch, items: reviewed, ai, revision: host.batch.revision + 1 };
      // The wider type lets a test have this mock answer with a refusal.
      return ok(host.batch) as ReturnType<typeof ok<IntakeBatch>> | typeof refused;
    }),
    pause: vi.fn(answer),
    reindex: vi.fn(async () => ok(null)),
    onChanged: changes.on,
  };
  // Has to stand before the review opens, which reaches the host through this global.
  vi.stubGlobal("oruDesktop", {
    intake,
    hosted: { status: async () => ok(host.connection), onChanged: connections.on },
  });
  useFileIntake.getState().open({ workspaceId: "ws", files: [] });
  const review = createImportReview(useFileIntake.getState().request!);
  review.open();
  return {
    host,
    intake,
    review,
    shown: () => review.store.getState().batch!,
    async connect(connection: HostedConnection | null) {
      host.connection = connection;
      connections.emit("ws");
      await settled();
    },
  };
}

/**
 * A timeout of zero lets waiting promises run first. It would hang under fake timers, so the last
 * test advances those by zero instead.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));
const isOpen = () => useFileIntake.getState().request !== null;

// The store is shared by the tests, and a request left open by one would show up in the next.
beforeEach(() => useFileIntake.getState().close());

test("an import begins once, though the page draws it twice, and ends when no file was picked", async () => {
  const { intake, review } = openReview();
  // openReview has opened it once already. Opening it again, and calling at once the function that
  // this returns, must not start a second import.
  review.open()();
  await settled();
  expect(intake.start).toHaveBeenCalledTimes(1);

  openReview({}, false);
  await settled();
  expect(isOpen()).toBe(false);
});

test("it follows the host while that works, and then keeps to the user's decisions", async () => {
  const { host, intake, review, shown } = openReview({ active: true });
  await settled();
  // The two changes follow each other without a wait, and the review has to end up with the later
  // one.
  host.change({ items: [itemOf("a", { status: "reading" })] });
  host.change({ active: false, items: [itemOf("a")] });
  await settled();
  expect(shown()).toMatchObject({ active: false, items: [{ status: "review" }] });

  review.edit("a", { name: "Mine" });
  // Cleared so that only reads from here on count. With the batch at rest, another read could put
  // the host's name over "Mine".
  intake.read.mockClear();
  host.change({});
  await settled();
  expect(intake.read).not.toHaveBeenCalled();
  expect(shown().items[0]!.name).toBe("Mine");
});

test("another look at a saved document keeps what was not sent yet of the others", async () => {
  const saved = itemOf("a", { status: "saved", saved: { localId: "file", indexState: "failed" } });
  const { host, intake, review, shown } = openReview({ items: [saved, itemOf("b")] });
  await settled();
  review.edit("b", { name: "Mine", skipped: true });
  host.change({ items: [{ ...saved, saved: { localId: "file", indexState: "ready" } }, itemOf("b")] });
  await review.reindex(shown().items[0]!);
  expect(intake.reindex).toHaveBeenCalledWith("ws", { localId: "file", visibility: "personal" });
  // The saved item brings its new state and the batch its new revision, while "b" keeps an edit
  // that the host was never sent.
  expect(shown()).toMatchObject({
    revision: 2,
    items: [{ saved: { indexState: "ready" } }, { name: "Mine", skipped: true }],
  });
});

test("a mail that moves takes its attachments along, but for those with a place of their own", async () => {
  const to = (pageId: string) => ({ destination: { kind: "private" as const, pageId, title: pageId } });
  const attached = (id: string, parentId: string, fields: Partial<IntakeItem> = {}) =>
    itemOf(id, { parentId, optional: true, skipped: true, ...fields });
  const { review, shown } = openReview({
    items: [
      itemOf("mail"),
      attached("ticket", "mail", { reuse: true, links: [to("kyoto").destination] }),
      attached("own", "mail", to("lima")),
      attached("filed", "mail", { status: "saved" }),
      attached("forwarded", "mail"),
      attached("voucher", "forwarded"),
      itemOf("other"),
    ],
  });
  await settled();
  const places = () =>
    shown().items.map(({ destination }) => destination?.kind === "private" && destination.pageId);
  review.edit("mail", to("kyoto"));
  // The ticket follows its mail, and the voucher follows through the forwarded one. "own" has a
  // place that was chosen for it, "filed" is already saved, and "other" does not belong to the
  // mail.
  expect(places()).toEqual(["kyoto", "kyoto", "lima", "home", "kyoto", "kyoto", "home"]);
  // Reuse and links were decided for the old place and fall away, but whether the item is skipped
  // does not depend on it.
  expect(shown().items[1]).toMatchObject({ skipped: true, reuse: false, links: [] });
  review.edit("ticket", { skipped: false });
  // The mail now lies where "own" does, but sharing a place by chance does not tie them: "own"
  // stays in Lima on the next move. Nor does the step without a destination cut off the others.
  review.edit("mail", to("lima"));
  review.edit("mail", { destination: null });
  review.edit("mail", to("oslo"));
  expect(places()).toEqual(["oslo", "oslo", "lima", "home", "oslo", "oslo", "home"]);
  // Put back beside its mail, it goes along again.
  review.edit("own", moveTo(shown().items[2]!, to("oslo").destination));
  review.edit("mail", to("rome"));
  expect(places()).toEqual(["rome", "rome", "rome", "home", "rome", "rome", "home"]);
});

test("an outage keeps the review open; another account ends it", async () => {
  const { connect } = openReview();
  await settled();
  // Availability and the time of the check may change as long as the binding names the same
  // account.
  await connect({ ...CONNECTED, availability: "offline", checkedAt: 2 });
  await connect({ ...CONNECTED, availability: "sign-in-again" });
  expect(isOpen()).toBe(true);
  await connect({ ...CONNECTED, binding: { ...CONNECTED.binding, accountId: "another" } });
  expect(isOpen()).toBe(false);

  // The first review has ended, so signing out needs one of its own.
  const signedOut = openReview();
  await settled();
  await signedOut.connect(null);
  expect(isOpen()).toBe(false);
});

test("leaving hands over the decisions; refused, the user stays once, and can then give them up", async () => {
  const { intake, review } = openReview();
  await settled();
  // Refuses from here on, not just once, so each close below meets a refusal.
  intake.review.mockResolvedValue(refused);
  review.edit("a", { name: " " });
  expect(await review.close()).toBe(false);
  expect(review.store.getState()).toMatchObject({ busy: false, failed: true });
  // A new edit after the refusal asks for another attempt, so the next close keeps the user once
  // more. The close after that follows without an edit and gives the decisions up.
  review.edit("a", { category: "invoice" });
  expect(await review.close()).toBe(false);
  // The blank name is not sent. The item goes out under its former name, together with the new
  // category.
  expect(intake.review.mock.lastCall![1].items[0]).toMatchObject({ name: "a.pdf", category: "invoice" });
  expect(await review.close()).toBe(true);
  expect(isOpen()).toBe(false);
});

test("the host is told of the decisions once the user rests, or as the page goes, and the user goes on", async () => {
  // Only the timeouts are replaced, so promises still run by themselves.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const { host, intake, review, shown } = openReview();
  await vi.advanceTimersByTimeAsync(0);
  review.edit("a", { name: "Ferry" });
  review.edit("a", { name: "" });
  await vi.advanceTimersByTimeAsync(1000);
  // Two edits in quick succession make one call. The empty name stays in the user's field while
  // the host keeps "a.pdf".
  expect(intake.review).toHaveBeenCalledTimes(1);
  expect(host.batch.items[0]!.name).toBe("a.pdf");
  expect(shown()).toMatchObject({ revision: host.batch.revision, items: [{ name: "" }, {}] });

  review.edit("a", { name: "Ferry" });
  // The page may be gone before the timeout runs, so this event has to send the decisions at once.
  window.dispatchEvent(new Event("pagehide"));
  // Leaving waits for what is on its way, or the host would take it for the decisions of another window.
  expect(await review.close()).toBe(true);
  // The host raises its revision with each review, so the last one must have been sent with the
  // number just before. An older number would mean that it had not waited for the answer on its
  // way.
  expect(intake.review.mock.lastCall![1].revision).toBe(host.batch.revision - 1);
  expect(host.batch.items[0]!.name).toBe("Ferry");
});
