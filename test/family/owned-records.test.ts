import { createOwnedRecords, isFree } from "@renderer/family/records/owned-records";
import { familyRights } from "@renderer/family/records/record-rights";
import type { FamilyKind } from "@shared/records/family-records";
import { expect, test, vi } from "vitest";
import { startHousehold, unwrap } from "./household-host";

/** A household's records behind the real host, and panels on them as its areas open them. */
async function openHousehold() {
  const { service, bridge, workspaceId } = await startHousehold();
  const { zol } = bridge;
  const rights = familyRights(true, unwrap(await zol.familyOwnedModel(workspaceId)));

  async function openPanel(kind: FamilyKind = "note") {
    const records = createOwnedRecords(workspaceId, kind);
    records.follow();
    await vi.waitFor(() => expect(records.store.getState().isOpenKnown).toBe(true));
    return { ...records, state: records.store.getState, save: () => records.save(rights) };
  }
  return {
    service,
    workspaceId,
    rights,
    openPanel,
    list: async () => unwrap(await zol.familyOwnedList(workspaceId, { kind: "note" })).rows,
    read: async (id: string) => unwrap(await zol.familyOwnedGet(workspaceId, id)),
    sentCommands: async () =>
      (await service.log()).filter(({ path }) => path.endsWith("/family/commands")).length,
  };
}

test("what could not even be sent can be saved again, and is there once", async () => {
  const { service, openPanel, list, sentCommands } = await openHousehold();
  const panel = await openPanel();
  const before = (await list()).length;
  panel.add();
  panel.type({ title: "  Spare key ", notes: " Under the blue pot " });

  // The host reads the model first, fails there, and has nothing noted.
  await service.kill();
  await panel.save();
  expect(panel.state()).toMatchObject({
    error: "offline",
    openRequest: null,
    draft: { title: "  Spare key " },
  });
  expect(isFree(panel.state())).toBe(true);

  await service.restart();
  await panel.save();
  const { receipt, draft, selectedId } = panel.state();
  expect(receipt).toMatchObject({ revision: 1, commandType: "record.create" });
  expect(draft).toBeNull();
  const rows = await list();
  expect(rows).toHaveLength(before + 1);
  expect(rows.find(({ reference }) => reference.recordId === selectedId)).toMatchObject({
    title: "Spare key",
    fields: { notes: "Under the blue pot" },
  });
  expect(await sentCommands()).toBe(1);
});

test("a save whose reply was lost blocks every panel until its receipt is there, and is not repeated", async () => {
  const { service, openPanel, list, sentCommands } = await openHousehold();
  const panel = await openPanel();
  const before = (await list()).length;
  panel.add();
  panel.type({ title: "Boiler serviced" });
  await service.fault({ path: "/family/commands", mode: "drop-after" });
  await panel.save();
  const { openRequest } = panel.state();
  expect(openRequest).toMatch(/^[0-9a-f-]{36}$/);
  expect(panel.state()).toMatchObject({
    error: "offline",
    saving: false,
    draft: { title: "Boiler serviced" },
  });
  await panel.save();
  expect(await sentCommands()).toBe(1);

  // One that opens later learns of it from the host.
  const later = await openPanel("commitment");
  expect(later.state()).toMatchObject({ openRequest, draft: null });

  await service.fault({ path: "/family/commands/receipt", mode: "drop-before" });
  await panel.checkReceipt();
  expect(panel.state()).toMatchObject({ unconfirmed: true, openRequest, error: "offline" });
  await panel.checkReceipt();
  expect(panel.state()).toMatchObject({
    openRequest: null,
    draft: null,
    error: null,
    receipt: { revision: 1 },
  });
  expect(await list()).toHaveLength(before + 1);
  expect(await sentCommands()).toBe(1);
});

test("an area opened during another one's slow save waits for it, instead of calling it uncertain", async () => {
  const { service, workspaceId, rights, openPanel, sentCommands } = await openHousehold();
  const panel = await openPanel();
  panel.add();
  panel.type({ title: "Boiler serviced" });
  await service.fault({ path: "/family/commands", mode: "delay", ms: 500 });
  const saving = panel.save();
  await vi.waitFor(async () => expect(await sentCommands()).toBe(1));
  const next = createOwnedRecords(workspaceId, "commitment");
  next.follow();
  next.add();
  next.type({ title: "Call the plumber" });
  // Nobody can discard it while its own save waits.
  const savingNext = next.save(rights);
  expect(next.store.getState().saving).toBe(true);
  expect(isFree((await openPanel("commitment")).state())).toBe(true);
  await Promise.all([saving, savingNext]);
  expect(next.store.getState()).toMatchObject({ saving: false, draft: null });
});

test("a draft is never saved over what another member has written meanwhile", async () => {
  const { openPanel, read } = await openHousehold();
  const ada = await openPanel();
  ada.add();
  ada.type({ title: "Piano tuner", notes: "Call in May" });
  await ada.save();
  const id = ada.state().selectedId!;

  const ben = await openPanel();
  ben.edit(await read(id));
  ben.type({ title: "Piano tuner, Mr Holm" });
  ada.edit(await read(id));
  ada.type({ notes: "Came in May, call in November" });
  await ada.save();

  // His view has read the newer one by now; the draft still builds on the old.
  await ben.save();
  await ben.save();
  expect(ben.state()).toMatchObject({
    error: "conflict",
    openRequest: null,
    draft: { record: { revision: 1 } },
  });
  expect(await read(id)).toMatchObject({ title: "Piano tuner", revision: 2 });

  // Only having seen it does he go on from there, with what he had typed.
  ben.edit(await read(id));
  await ben.save();
  expect(await read(id)).toMatchObject({
    title: "Piano tuner, Mr Holm",
    fields: { notes: "Came in May, call in November" },
    revision: 3,
  });
});

test("a draft of a record that another member has archived goes on once it is restored", async () => {
  const { rights, openPanel, read } = await openHousehold();
  const ada = await openPanel();
  ada.add();
  ada.type({ title: "Piano tuner" });
  await ada.save();
  const id = ada.state().selectedId!;
  const ben = await openPanel();
  ben.edit(await read(id));
  ben.type({ notes: "Call in May" });
  await ada.toggleArchived(await read(id), rights);
  await ada.toggleArchived(await read(id), rights);
  await ben.save();
  expect(ben.state().error).toBe("conflict");

  await ben.toggleArchived(await read(id), rights);
  expect(ben.state()).toMatchObject({ error: null, draft: { notes: "Call in May" } });
  ben.edit(await read(id));
  await ben.save();
  expect(await read(id)).toMatchObject({ archived: false, fields: { notes: "Call in May" } });
});

test("a command that was refused only when it was sent again frees the panel, and says why", async () => {
  const { service, rights, openPanel, read } = await openHousehold();
  const panel = await openPanel();
  panel.add();
  panel.type({ title: "Swimming lessons" });
  await panel.save();
  const id = panel.state().selectedId!;
  const record = await read(id);
  await panel.toggleArchived(record, rights);
  expect(panel.state().armed).toBe(true);
  expect(await read(id)).toMatchObject({ archived: false });

  await service.fault({ path: "/family/commands", mode: "drop-before" });
  await panel.toggleArchived(record, rights);
  expect(panel.state().openRequest).not.toBeNull();
  await service.fault({ path: "/family/commands", mode: "refuse", status: 409, body: { error: "conflict" } });
  await panel.checkReceipt();
  expect(panel.state()).toMatchObject({ openRequest: null, error: "conflict" });

  await panel.toggleArchived(record, rights);
  expect(await read(id)).toMatchObject({ archived: true, revision: 2 });
  await panel.toggleArchived(await read(id), rights);
  expect(await read(id)).toMatchObject({ archived: false, revision: 3 });
});

test("a draft outlives the receipt of another command", async () => {
  const { service, openPanel } = await openHousehold();
  const [first, second] = [await openPanel(), await openPanel()];
  second.add();
  second.type({ title: "Second" });
  first.add();
  first.type({ title: "First" });
  await service.fault({ path: "/family/commands", mode: "drop-after" });
  await first.save();

  await second.save();
  expect(second.state()).toMatchObject({
    error: "review-required",
    openRequest: first.state().openRequest,
    draft: { title: "Second" },
  });
  await second.checkReceipt();
  expect(second.state()).toMatchObject({ openRequest: null, draft: { title: "Second" } });
  await second.save();
  expect(second.state()).toMatchObject({ draft: null, receipt: { revision: 1 } });
});

test("a record whose save was answered only after its window had ended is not offered to be saved again", async () => {
  const { openPanel, list, workspaceId } = await openHousehold();
  const panel = await openPanel();
  panel.add();
  panel.type({ title: "Spare key" });
  const states = [panel.state()];
  panel.store.subscribe((state) => states.push(state));
  await panel.save();
  const sent = states.findLast(({ draft }) => draft?.requestId)!;
  const before = (await list()).length;

  const next = createOwnedRecords(workspaceId, "note", { kind: "note", draft: sent.draft! });
  expect(next.store.getState().draft?.title).toBe("Spare key");
  next.follow();
  await vi.waitFor(() =>
    expect(next.store.getState()).toMatchObject({ draft: null, receipt: { revision: 1 } }),
  );
  expect(await list()).toHaveLength(before);
});
