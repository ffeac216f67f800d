/*
 * Drives the renderer's grocery plan against the real host and service, with two windows, ada and
 * ben, on one workspace. Each window keeps its own store and draft, so one falls behind when the
 * other saves, and the tests check how it catches up. What a window believes is read through held
 * and view, what the service has recorded through stored and notes. The later tests import a
 * folder from writeHouseholdFolder and damage its files between refreshes.
 */
import { appendFileSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { localToday } from "@morlex/planning";
import { editItem } from "@renderer/family/groceries/draft-edits";
import { createGroceryPlan } from "@renderer/family/groceries/grocery-plan";
import { groceryView } from "@renderer/family/groceries/week-view";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";
import { writeHouseholdFolder } from "./household-folder";
import { startHousehold, unwrap } from "./household-host";

/** A household's plan for the year behind the real host, open in the windows of two members. */
async function openPlans() {
  const { service, bridge, shell, workspaceId } = await startHousehold();
  // Each call makes a plan with its own store, which is what lets two members disagree within one
  // process.
  async function open() {
    const plan = createGroceryPlan(workspaceId, null);
    plan.show();
    await plan.load();
    const write = (notes: string) => plan.edit(({ draft }) => ({ ...draft, notes }));
    return { ...plan, held: plan.store.getState, view: () => groceryView(plan.store.getState())!, write };
  }
  // A window that is not used again sets up the plan. Ada and Ben open afterwards, so both load
  // the finished plan and start from the same state.
  await (await open()).command({ type: "initialize", start: localToday() });
  const stored = async () => unwrap(await bridge.groceries.read(workspaceId)).state;
  return {
    service,
    shell,
    ada: await open(),
    ben: await open(),
    stored,
    notes: async () => (await stored()).weeks[0]?.draft.notes,
    // The command takes effect on the service but its answer is lost, so the window reports
    // "offline" about a change that was in fact recorded.
    loseAnswer: () => service.fault({ path: "/groceries/command", mode: "drop-after" }),
  };
}

const milk = { type: "stock", name: "Milk", unit: "US gallon", onHand: 1, inbound: null } as const;

test("what is sent again after a lost answer is recorded once, and is nobody else's change", async () => {
  const { ada, stored, notes, loseAnswer } = await openPlans();
  const week = ada.held().selected;
  const remark = { type: "feedback", week, note: "Bread ran out" } as const;
  // Fills the form as typing would. Its text must survive the failed attempt and be cleared by the
  // one that succeeds.
  ada.set({ feedback: { note: remark.note, kind: "", itemId: "" } });
  await loseAnswer();
  await ada.submit("feedback", remark);
  expect(ada.held()).toMatchObject({ error: "offline", feedback: { note: "Bread ran out" } });
  // A look at the plan between the two attempts changes nothing.
  await ada.load();
  await ada.submit("feedback", remark);
  expect(ada.held()).toMatchObject({ error: null, feedback: { note: "" } });
  expect((await stored()).feedback).toEqual([{ week, note: "Bread ran out" }]);

  ada.write("Twelve on Saturday");
  await loseAnswer();
  await ada.save();
  expect(ada.held().error).toBe("offline");
  await ada.save();
  expect(ada.held()).toMatchObject({ error: null, draft: null });

  // Here the draft changes after the lost answer, so the second save is not a plain repeat. It
  // must store the newer text, and must not take her own recorded "Thirteen" for somebody else's
  // change.
  ada.write("Thirteen on Saturday");
  await loseAnswer();
  await ada.save();
  ada.write("Fourteen on Saturday");
  await ada.save();
  expect(ada.held()).toMatchObject({ error: null, draft: null });
  expect(await notes()).toBe("Fourteen on Saturday");

  // The first acceptance was recorded in spite of the lost answer, so the second must not add
  // another version of the week.
  await loseAnswer();
  await ada.accept();
  await ada.accept();
  expect(ada.held().error).toBeNull();
  expect((await stored()).weeks[0]?.versions).toHaveLength(1);
});

test("unsaved edits outlast every change by somebody else, and two versions of a week are shown beside each other", async () => {
  const { ada, ben, notes, stored } = await openPlans();
  ada.write("Twelve on Saturday");
  // Ben's command moves the plan on without touching the week. Ada's first save is refused, but it
  // brings in his stock and keeps her draft, with no rival version to show. The same draft then
  // goes through on the second save.
  await ben.command(milk);
  await ada.save();
  expect(ada.held()).toMatchObject({ error: "conflict", draft: { notes: "Twelve on Saturday" } });
  expect(ada.view()).toMatchObject({ overtakenBy: undefined, state: { stock: [{ name: "Milk" }] } });
  await ada.save();
  expect(ada.held()).toMatchObject({ error: null, draft: null });

  // Ben loads first so that his own save isn't refused; Ada is the one left behind.
  await ben.load();
  ada.write("Nobody on Saturday");
  ben.write("Grandma is here");
  ben.edit(({ draft }) => editItem(draft, draft.items[0]!.id, { quantity: 7 }));
  await ben.save();
  // This save is refused and stores nothing, as the notes check below shows. It leaves her with a
  // draft holding both texts, hers first, and Ben's version beside it. The next save writes the
  // joined text.
  await ada.save();
  expect(ada.view()).toMatchObject({
    overtakenBy: { notes: "Grandma is here" },
    week: { draft: { notes: "Nobody on Saturday\nGrandma is here" } },
  });
  expect(await notes()).toBe("Grandma is here");
  await ada.save();
  expect(await notes()).toBe("Nobody on Saturday\nGrandma is here");
  expect(ada.view().overtakenBy).toBeUndefined();
  // She saved what she had changed, and nothing old over the rest.
  expect((await stored()).weeks[0]?.draft.items[0]?.quantity).toBe(7);
});

// Names match regardless of case and outer spaces, so "honey " meets "Honey". Where Ada left the
// amount alone, Ben's 3 jars win over her 1 each. For Flour both changed something, and her amount
// is kept as a pair: 1 kg, not a mixture of her unit and his 5.
test("what two have put on the list under one name is on it once", async () => {
  const { ada, ben, stored } = await openPlans();
  for (const { add } of [ada, ben]) add({ name: "Oat milk", group: "staples" });
  ada.add({ name: "Honey", group: "treats" });
  ben.add({ name: "honey ", group: "treats" });
  ben.edit(({ draft }) => editItem(draft, draft.items.at(-1)!.id, { quantity: 3, unit: "jars" }));
  ben.add({ name: "Candles", group: "household" });
  ada.add({ name: "Flour", group: "staples" });
  ada.edit(({ draft }) => editItem(draft, draft.items.at(-1)!.id, { unit: "kg" }));
  ben.add({ name: "Flour", group: "staples" });
  ben.edit(({ draft }) => editItem(draft, draft.items.at(-1)!.id, { quantity: 5 }));
  await ben.save();
  // The first save meets Ben's list and is refused, the second sends the merged one.
  await ada.save();
  await ada.save();
  // Items that the plan suggested itself have other reasons and would blur the comparison.
  const added = (await stored()).weeks[0]!.draft.items.filter(({ reason }) => reason === "manual");
  expect(added.map(({ name, quantity, unit }) => [name, quantity, unit])).toEqual([
    ["Oat milk", 1, "each"],
    ["Honey", 3, "jars"],
    ["Candles", 1, "each"],
    ["Flour", 1, "kg"],
  ]);
});

test("a calendar in two files loses nothing while one of them can't be read", async () => {
  const { ada, shell, stored } = await openPlans();
  const folder = tempDir("household");
  writeHouseholdFolder(folder);
  const second = join(folder, "calendar/second phone.ics");
  const kids = readFileSync(join(folder, "calendar/Kids.ics"), "utf8");
  // The copy keeps the calendar name Kids, so two files now feed one calendar. Replacing the title
  // also changes the UID, which makes Judo an event of its own.
  writeFileSync(second, kids.replaceAll("Piano lesson", "Judo"));
  shell.dialogs.open.mockResolvedValue([folder]);
  await ada.importSources();
  const titles = async () => new Set((await stored()).sources.calendar.map(({ title }) => title));
  const whole = await titles();
  expect(whole).toContain("Judo");

  // As long as it takes, and whatever changes in the other file.
  writeFileSync(second, "");
  await ada.refreshSources();
  expect(await titles()).toEqual(whole);
  // Cello is new in the readable file and is added, but Piano lesson stays as well: while the
  // other file is unreadable, nobody can tell whether the lesson is still in there.
  writeFileSync(join(folder, "calendar/Kids.ics"), kids.replaceAll("Piano lesson", "Cello"));
  await ada.refreshSources();
  expect(await titles()).toEqual(new Set([...whole, "Cello"]));

  writeFileSync(second, kids.replaceAll("Piano lesson", "Judo"));
  await ada.refreshSources();
  // With both files readable again, an event found in neither may go. Judo and the class trip are
  // still there.
  whole.delete("Piano lesson");
  expect(await titles()).toEqual(new Set([...whole, "Cello"]));
});

test("what can't be read any more stays in the plan with its time", async () => {
  const { ada, ben, shell, stored } = await openPlans();
  const folder = tempDir("household");
  writeHouseholdFolder(folder);
  shell.dialogs.open.mockResolvedValue([folder]);
  // Whatever others change, the folder is chosen once.
  await ben.command(milk);
  await ada.importSources();
  expect(ada.held().error).toBeNull();
  expect(shell.dialogs.open).toHaveBeenCalledOnce();
  const { sources: whole } = await stored();
  expect(new Set(whole.calendar.map(({ calendar }) => calendar)).size).toBe(3);

  const kids = join(folder, "calendar/Kids.ics");
  const readable = readFileSync(kids);
  // Each source fails in its own way: an event with an unreadable start, a missing reminders
  // folder and an order without a real date. All three must keep their old entries and their old
  // time of success.
  appendFileSync(kids, "BEGIN:VEVENT\nDTSTART:soon\nEND:VEVENT\n");
  rmSync(join(folder, "reminders"), { recursive: true });
  writeFileSync(join(folder, "orders/old.csv"), "order,merchant,date\n8,Corner Shop,yesterday\n");
  // Waits until the clock has reached a later second than the first import. Otherwise a time of
  // success that was wrongly renewed could equal the old one and go unnoticed.
  await vi.waitFor(
    () => expect(new Date().toISOString().slice(0, 19) > whole.capturedAt!.slice(0, 19)).toBe(true),
    { timeout: 5000 },
  );
  await ada.refreshSources();
  const { sources: kept } = await stored();
  const { calendar, reminders, orders, lastSuccess } = whole;
  expect(kept).toMatchObject({
    calendar,
    reminders,
    orders,
    lastSuccess,
    failed: ["calendar", "orders", "reminders"],
  });

  writeFileSync(kids, readable);
  // Removing a file while the others can be read is a real change, unlike damage, so the birthdays
  // leave the plan and the calendar's time moves on.
  rmSync(join(folder, "calendar/Birthdays.ics"));
  await ada.refreshSources();
  const { sources: now } = await stored();
  expect(now.calendar).toEqual(calendar.filter((event) => event.calendar !== "Birthdays"));
  expect(now.lastSuccess!.calendar! > lastSuccess!.calendar!).toBe(true);
});
