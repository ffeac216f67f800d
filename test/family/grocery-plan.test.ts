/*
 * Drives the grocery plan's store against stubbed desktop calls and checks what it keeps, sends
 * and shows. openPlan loads a snapshot with two proposed weeks; edits and typed items then live in
 * the store until a command sends them along with the revision it expects. Replies are queued on
 * the mocks or held back with answerLater, so a test decides in which order reads and commands are
 * answered. Since proposals from equal snapshots are equal, tests take item ids from a fresh
 * snapshot instead of from the store.
 */
import { type GroceryState, type GroceryWeek, proposeWeek } from "@morlex/planning";
import { addItem, editItem, removeItem } from "@renderer/family/groceries/draft-edits";
import type { GrocerySnapshot } from "@renderer/family/groceries/grocery-commands";
import { createGroceryPlan, isDirty, isItemTyped } from "@renderer/family/groceries/grocery-plan";
import { canAccept, groceryView } from "@renderer/family/groceries/week-view";
import { expect, onTestFinished, test, vi } from "vitest";

const SUNDAY = "2026-03-01";
const NEXT_SUNDAY = "2026-03-08";
const ALL_RIGHTS = { canWrite: true, canApprove: true, canImport: true };

/**
 * The rights override single flags because they are spread after ALL_RIGHTS. Two calls with the
 * same arguments give equal but separate data.
 */
function snapshot(revision: number, rights: Partial<typeof ALL_RIGHTS> = {}): GrocerySnapshot {
  const state: GroceryState = {
    format: 1,
    revision,
    weeks: [],
    stock: [],
    sources: { coverage: [], calendar: [], reminders: [], orders: [] },
    policy: { people: 4, anchor: SUNDAY, capCents: 25_000 },
  };
  const context = { people: 4, awayDays: 0, guestMeals: 0, skip: false, reason: "" };
  state.weeks = [SUNDAY, NEXT_SUNDAY].map((start) => {
    const draft = { items: [], context, removed: [], notes: "" };
    const week: GroceryWeek = { start, merchant: "Corner Market", draft, versions: [] };
    // At this point state.weeks is still empty, as the mapped array is assigned only afterwards,
    // so neither proposal sees the other week.
    return { ...week, draft: proposeWeek(state, week) };
  });
  return {
    protocol: "zol-desktop/1",
    authorityId: "a",
    workspaceId: "w",
    state,
    ...ALL_RIGHTS,
    ...rights,
  };
}

const ok = <Value>(value: Value) => ({ ok: true as const, value });
const failed = (error: string) => ({ ok: false as const, error });

/**
 * The promise's executor runs at once, so resolve is set before it is returned; the exclamation
 * mark only tells the compiler so.
 */
function answerLater() {
  let resolve!: (reply: unknown) => void;
  const promise = new Promise((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}

/** A plan whose first read has come back. */
async function openPlan(first = snapshot(1)) {
  // Reads answer with the first snapshot unless a test queues something else, and importSources
  // acts as if nothing was chosen. command has no answer of its own, so a test that sends one has
  // to supply it.
  const groceries = {
    read: vi.fn<() => Promise<unknown>>(async () => ok(first)),
    command: vi.fn<(id: string, command: { type: string; expected: number }) => Promise<unknown>>(),
    importSources: vi.fn<() => Promise<unknown>>(async () => ok(null)),
  };
  vi.stubGlobal("oruDesktop", { groceries, zol: {} });
  const plan = createGroceryPlan("ws", { workspaceId: "ws", week: SUNDAY, nonce: 1 });
  plan.show();
  await plan.load();
  const sent = () => groceries.command.mock.calls.map(([, { type, expected }]) => [type, expected]);
  const write = (notes: string) => plan.edit(({ draft }) => ({ ...draft, notes }));
  return { plan, groceries, sent, write, held: plan.store.getState };
}

test("an answer from before a command never replaces what the command has led to", async () => {
  const { plan, groceries, held } = await openPlan();
  const early = answerLater();
  const late = answerLater();
  // The two reads get their answers in the order of the load calls: early is asked for before the
  // command, late while it is still open.
  groceries.read.mockReturnValueOnce(early.promise).mockReturnValueOnce(late.promise);
  const answer = answerLater();
  groceries.command.mockReturnValueOnce(answer.promise);

  const reads = [plan.load()];
  const stock = plan.command({ type: "stock", name: "Milk", unit: "US gallon", onHand: 1, inbound: null });
  reads.push(plan.load());
  early.resolve(failed("access-denied"));
  answer.resolve(ok(snapshot(2)));
  await stock;
  // Revision 1 arrives after the command has already led to revision 2 and has to be dropped.
  late.resolve(ok(snapshot(1)));
  await Promise.all(reads);
  expect(held()).toMatchObject({ error: null, reading: false, working: false });
  expect(held().snapshot?.state.revision).toBe(2);

  // Somebody else's change can be read before the answer to a command is there.
  const slow = answerLater();
  groceries.command.mockReturnValueOnce(slow.promise);
  const accepting = plan.accept();
  groceries.read.mockResolvedValueOnce(ok(snapshot(4)));
  await plan.load();
  // The reply to accept carries revision 3, but the read has already brought 4, so the lower one
  // is ignored.
  slow.resolve(ok(snapshot(3)));
  await accepting;
  expect(held().snapshot?.state.revision).toBe(4);
});

test("a form is emptied once it is sent, but not of what is typed meanwhile", async () => {
  const { plan, groceries, held } = await openPlan();
  const milk = { name: "Milk", unit: "US gallon", onHand: "1", inbound: "" };
  const observation = { type: "stock", name: "Milk", unit: "US gallon", onHand: 1, inbound: null } as const;
  plan.set({ stock: milk });
  groceries.command.mockResolvedValueOnce(failed("unavailable"));
  await plan.submit("stock", observation);
  expect(held().stock).toEqual(milk);

  const answer = answerLater();
  groceries.command.mockReturnValueOnce(answer.promise).mockResolvedValueOnce(ok(snapshot(3)));
  const sending = plan.submit("stock", observation);
  // Changing the form while the send is open makes it differ from what was there at the start, so
  // success leaves Eggs alone. The next send empties the form even though observation still says
  // Milk: what the command contains doesn't decide.
  plan.set({ stock: { ...milk, name: "Eggs" } });
  answer.resolve(ok(snapshot(2)));
  await sending;
  expect(held().stock.name).toBe("Eggs");
  await plan.submit("stock", observation);
  expect(held().stock.name).toBe("");
});

test("accepting edits saves them first, and names the plan that has them", async () => {
  const { plan, groceries, sent, write, held } = await openPlan();
  write("Twelve on Saturday");
  groceries.command.mockResolvedValueOnce(failed("conflict"));
  await plan.accept();
  // Accept stops at the failed save: no accept-week follows, and the draft stays for another try.
  expect(sent()).toEqual([["save-week", 1]]);
  expect(held().error).toBe("conflict");
  expect(held().draft?.notes).toBe("Twelve on Saturday");

  groceries.command.mockResolvedValueOnce(ok(snapshot(7))).mockResolvedValueOnce(ok(snapshot(8)));
  await plan.accept();
  // The first attempt is cut off. The save expects 1 again, as the failure brought no new
  // revision, and accept-week expects the 7 that the save returned.
  expect(sent().slice(1)).toEqual([
    ["save-week", 1],
    ["accept-week", 7],
  ]);
  expect(held()).toMatchObject({ draft: null, error: null });
});

test("an item whose name was emptied is not saved, nor suggested again", async () => {
  const { plan, groceries } = await openPlan();
  const [first, ...others] = snapshot(1).state.weeks[0]!.draft.items;
  plan.edit(({ draft }) => editItem(draft, first!.id, { name: " " }));
  groceries.command.mockResolvedValueOnce(ok(snapshot(2)));
  await plan.save();
  // By the time the week is saved, the item with the blank name has left items and its id is in
  // removed, which keeps later proposals from bringing it back.
  const draft = { items: others, removed: [first!.id] };
  expect(groceries.command).toHaveBeenCalledWith(
    "ws",
    expect.objectContaining({ draft: expect.objectContaining(draft) }),
  );
});

test("each right allows its own commands only", async () => {
  const { plan, groceries, sent, write, held } = await openPlan(
    snapshot(1, { canWrite: false, canImport: false }),
  );
  // Both calls would succeed if they were made, so an empty list of commands shows that the rights
  // stopped them.
  groceries.command.mockResolvedValue(ok(snapshot(2)));
  groceries.importSources.mockResolvedValue(ok({}));
  await plan.save();
  await plan.importSources();
  expect(sent()).toEqual([]);
  expect(canAccept(groceryView(held())!)).toBe(true);
  write("Edited");
  // Accepting an edited week saves it first, which takes canWrite; without edits canApprove is
  // enough.
  expect(canAccept(groceryView(held())!)).toBe(false);
  plan.discard();
  await plan.accept();
  expect(sent()).toEqual([["accept-week", 1]]);
});

test("a folder that wasn't chosen changes nothing, and only a lost connection hides the plan", async () => {
  const { plan, groceries, sent, held } = await openPlan();
  await plan.importSources();
  expect([sent(), held().error]).toEqual([[], null]);
  // Offline has to come first, because disconnected drops the snapshot that the other case expects
  // to be kept.
  for (const [error, keeps] of [
    ["offline", true],
    ["disconnected", false],
  ] as const) {
    groceries.read.mockResolvedValueOnce(failed(error));
    await plan.load();
    expect([held().error, held().snapshot !== null]).toEqual([error, keeps]);
  }
});

test("a week asked for elsewhere waits for the unsaved one, and can be asked for again", async () => {
  const { plan, write, held } = await openPlan();
  const target = { workspaceId: "ws", week: NEXT_SUNDAY, nonce: 2 };
  write("Unsaved");
  plan.follow(target);
  plan.selectWeek(NEXT_SUNDAY);
  // Both the request and a direct choice are refused while the draft is unsaved. The refused nonce
  // isn't used up: the same target works after the discard.
  expect(held().selected).toBe(SUNDAY);
  plan.discard();
  plan.follow({ ...target, workspaceId: "other" });
  expect(held().selected).toBe(SUNDAY);
  plan.follow(target);
  expect(held().selected).toBe(NEXT_SUNDAY);
  plan.set({ tab: "past" });
  // Nonce 2 has been followed by now, so asking again leaves the tab alone; nonce 3 counts as a
  // new request and opens the current tab.
  plan.follow(target);
  expect(held().tab).toBe("past");
  plan.follow({ ...target, nonce: 3 });
  expect(held().tab).toBe("current");
});

test("whoever comes back to a week that isn't saved goes on there, and leaves it only with discarded edits", async () => {
  const { plan, groceries, write, held } = await openPlan();
  groceries.command.mockResolvedValue(ok(snapshot(2)));
  plan.selectWeek(NEXT_SUNDAY);
  /** The view asks again whenever the edits have come or gone. */
  async function comeBack(nonce: number, finish: () => unknown) {
    // The target goes out twice with one nonce, before and after finish, so the result shows
    // whether the request outlived the way the edits ended.
    const target = { workspaceId: "ws", week: SUNDAY, nonce };
    plan.follow(target);
    await finish();
    plan.follow(target);
    return held().selected;
  }
  write("Twelve on Saturday");
  expect(await comeBack(2, plan.save)).toBe(NEXT_SUNDAY);
  plan.set({ added: { name: "Fi", group: "other" } });
  // Fi is already an item being typed, so finishing the word isn't the end of an edit and the plan
  // stays.
  const finish = () => plan.set({ added: { name: "Figs", group: "other" } });
  expect(await comeBack(3, finish)).toBe(NEXT_SUNDAY);
  await plan.accept();
  const [saved, accepted] = groceries.command.mock.calls.slice(-2).map(([, command]) => command);
  expect(saved).toMatchObject({ type: "save-week", week: NEXT_SUNDAY });
  expect(JSON.stringify(saved)).toContain("Figs");
  expect(accepted).toMatchObject({ type: "accept-week", week: NEXT_SUNDAY });
  // What was asked for before the edits were saved is not asked for any more.
  write("Ten");
  expect(await comeBack(3, plan.discard)).toBe(NEXT_SUNDAY);
  // Nor is it once they were taken back by hand.
  write("Ten");
  // Empty notes are what the week started with, so nothing is unsaved after this, yet the request
  // is gone: repeating nonce 4 with a discard doesn't revive it.
  expect(await comeBack(4, () => write(""))).toBe(NEXT_SUNDAY);
  write("Ten");
  expect(await comeBack(4, plan.discard)).toBe(NEXT_SUNDAY);
  write("Ten");
  expect(await comeBack(5, plan.discard)).toBe(SUNDAY);
  plan.set({ added: { name: "Honey", group: "other" } });
  plan.follow({ workspaceId: "ws", week: NEXT_SUNDAY, nonce: 6 });
  expect([held().selected, isItemTyped(held())]).toEqual([NEXT_SUNDAY, false]);
});

test("a plan left open goes on to the new week, but not away from what the user is at", async () => {
  // Only Date is faked, so promises and timers run as usual. At 18:00 UTC it is the same Sunday
  // everywhere from UTC-12 to just short of UTC+6.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(`${SUNDAY}T18:00:00Z`) });
  onTestFinished(() => void vi.useRealTimers());
  const { plan, write, held } = await openPlan();
  write("Unsaved");
  vi.setSystemTime(`${NEXT_SUNDAY}T18:00:00Z`);
  plan.keepUp();
  expect(held().selected).toBe(SUNDAY);
  // No second keepUp is needed: discarding is itself what lets the plan move to the new week.
  plan.discard();
  expect(held().selected).toBe(NEXT_SUNDAY);

  // What is typed goes along, also after a look at another tab.
  plan.set({ added: { name: "Figs", group: "other" } });
  for (const tab of ["future", "current"] as const) plan.showTab(tab);
  vi.setSystemTime("2026-03-15T18:00:00Z");
  plan.keepUp();
  expect(isItemTyped(held())).toBe(true);
  vi.setSystemTime(`${NEXT_SUNDAY}T18:00:00Z`);
  plan.keepUp();

  // A remark on the week that has just ended is still about that week.
  plan.showTab("past");
  vi.setSystemTime("2026-03-15T18:00:00Z");
  plan.keepUp();
  await plan.load();
  expect(held().selected).toBe(NEXT_SUNDAY);
  plan.showTab("current");
  expect(held().selected).toBe("2026-03-15");

  // SUNDAY was chosen by hand and is over already, so the change of week doesn't pull the user
  // away from it.
  plan.selectWeek(SUNDAY);
  vi.setSystemTime("2026-03-22T18:00:00Z");
  await plan.load();
  expect(held().selected).toBe(SUNDAY);

  // Whoever was at another tab meanwhile can still go back to the week that has just ended.
  plan.showTab("past");
  vi.setSystemTime("2026-03-29T18:00:00Z");
  plan.selectWeek("2026-03-22");
  await plan.load();
  expect(held().selected).toBe("2026-03-22");
});

test("whoever goes back to the list of a week is done with it, but a look at Past leaves a coming one", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(`${NEXT_SUNDAY}T18:00:00Z`) });
  onTestFinished(() => void vi.useRealTimers());
  const { plan, write, held } = await openPlan();
  const after = (...tabs: Parameters<typeof plan.showTab>[0][]) => {
    tabs.forEach(plan.showTab);
    return held().selected;
  };
  // With the clock at 8 March, 1 March is past and 15 March still coming, which is what makes the
  // expectations below differ.
  plan.selectWeek(SUNDAY);
  // A remark is still on that week.
  expect(after("past")).toBe(SUNDAY);
  expect(after("current")).toBe(NEXT_SUNDAY);
  plan.selectWeek("2026-03-15");
  expect(after("past", "current")).toBe("2026-03-15");
  // Opening the future tab ends the stay at 15 March, while a look at the past tab did not.
  expect(after("future", "current")).toBe(NEXT_SUNDAY);
  plan.selectWeek(SUNDAY);
  write("Unsaved");
  expect(after("past", "current")).toBe(SUNDAY);
});

test("what is typed but not added yet goes into the week that is saved or accepted, and into new suggestions", async () => {
  const { plan, groceries, sent, held } = await openPlan();
  const reply = snapshot(2);
  const milk = { name: "Milk", unit: "US gallon", onHand: 1, inbound: null };
  reply.state.stock = [{ ...milk, observedAt: `${SUNDAY}T08:00` }];
  groceries.command.mockResolvedValueOnce(ok(reply));
  plan.set({ stock: { ...milk, onHand: "1", inbound: "" } });
  // The typed stock is sent first and the proposal made from the reply, so milk on hand shows up
  // with the reason stock without a second command.
  await plan.suggest();
  expect(sent()).toEqual([["stock", 1]]);
  expect(held().draft?.items).toContainEqual(expect.objectContaining({ name: "Milk", reason: "stock" }));

  groceries.command.mockResolvedValue(failed("unavailable"));
  for (const [name, send] of [
    ["Honey", plan.save],
    ["Figs", plan.accept],
  ] as const) {
    plan.discard();
    plan.set({ added: { name, group: "other" } });
    await send();
    // Both end at a failed save-week, since accept saves before it accepts. It expects 2, the
    // revision of the stock reply.
    expect(sent().at(-1)).toEqual(["save-week", 2]);
    // Even a failed save has moved the typed name into the draft, where it is kept with the unit
    // each.
    expect(held()).toMatchObject({ added: { name: "" } });
    expect(held().draft?.items.at(-1)).toMatchObject({ name, unit: "each" });
  }
  // Its first letters were enough to find it among the requests.
  plan.set({ added: { name: "oli", group: "other" } });
  plan.add({ name: "Olives", group: "other" });
  expect(held().added.name).toBe("");
});

test("an item typed for another week waits until the user is back there, or goes with discarded edits", async () => {
  const { plan, groceries, sent, write, held } = await openPlan();
  groceries.command.mockResolvedValue(failed("unavailable"));
  plan.selectWeek(NEXT_SUNDAY);
  plan.set({ added: { name: "Honey", group: "other" } });
  plan.selectWeek(SUNDAY);
  await plan.accept();
  expect(sent()).toEqual([["accept-week", 1]]);
  write("Twelve on Saturday");
  await plan.save();
  expect(held().draft?.items).not.toContainEqual(expect.objectContaining({ name: "Honey" }));
  // Discarding here touches only SUNDAY; Honey still waits at NEXT_SUNDAY, where accept takes it
  // into the draft.
  plan.discard();
  plan.selectWeek(NEXT_SUNDAY);
  await plan.accept();
  expect(held().draft?.items.at(-1)).toMatchObject({ name: "Honey" });

  plan.set({ added: { name: "Figs", group: "other" } });
  plan.discard();
  expect(held().added.name).toBe("");
});

test("edits keep the order of an item's fields, so that undoing them by hand leaves nothing unsaved", async () => {
  const { plan, held } = await openPlan();
  const [first] = snapshot(1).state.weeks[0]!.draft.items;
  const edit = (change: Parameters<typeof editItem>[2]) =>
    plan.edit(({ draft }) => editItem(draft, first!.id, change));
  edit({ quantity: 5 });
  expect(held().draft?.items[0]).toEqual({ ...first, quantity: 5, pinned: true });
  // The item was pinned along with the change of quantity, so undoing takes two steps: the old
  // quantity, then pinned set back to false.
  edit({ quantity: first!.quantity });
  plan.edit(({ draft }) => ({
    ...draft,
    items: draft.items.map((item) => ({ ...item, pinned: false })),
  }));
  expect(isDirty(held())).toBe(false);
});

test("an item is added once for each request, and removed for good", () => {
  const { draft } = snapshot(1).state.weeks[0]!;
  const honey = { name: " Honey ", group: "other", unit: "each", requestId: "r1" } as const;
  const added = addItem(draft, honey);
  expect(added.items.at(-1)).toMatchObject({ id: "reminder:r1", name: "Honey", pinned: true, quantity: 1 });
  // toBe checks for the same object: a request already on the list, or a blank name, gives the
  // draft back untouched.
  expect(addItem(added, honey)).toBe(added);
  expect(addItem(draft, { ...honey, name: " " })).toBe(draft);
  const removed = removeItem(removeItem(added, "reminder:r1"), "reminder:r1");
  expect(removed.removed).toEqual(["reminder:r1"]);
  const renamed = editItem(
    { ...draft, items: [{ ...draft.items[0]!, priceCents: 399 }] },
    draft.items[0]!.id,
    {
      name: "Other",
    },
  );
  // The price of 399 belonged to the old name, so renaming clears it.
  expect(renamed.items[0]).toMatchObject({ name: "Other", priceCents: null });
});
