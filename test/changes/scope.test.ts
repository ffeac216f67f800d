import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { createStore } from "@test/support/content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview, newClient, newPage } from "./review";

const anotherClient = [newClient("client", "Moreau"), newPage("a", { recordFrom: "client" })];

it("writes nothing into a workspace that takes the place of another during a wait", async () => {
  const { services, open, draft, content, service } = await createReview();
  const proposal = await draft(anotherClient);
  const other = createStore();
  let store: WorkspaceContentStore = content.store;
  const { records } = services;
  const switching = open({
    stores: { store: () => store },
    records: {
      ...records,
      async prepareRecordChanges(...args) {
        const set = await records.prepareRecordChanges(...args);
        store = other.store;
        return set;
      },
      async recordChanges(id, action, selection) {
        const set = await records.recordChanges(id, action, selection);
        if (action === "apply") store = other.store;
        return set;
      },
    },
  });

  const input = { title: "Another", groups: [{ id: "g", title: "", dependsOn: [], changes: anotherClient }] };
  await expect(switching.prepare("ws", input)).rejects.toMatchObject({ message: "scope-changed" });
  expect(await switching.list("ws")).toEqual([]);
  await expect(switching.read("ws", proposal.id)).rejects.toMatchObject({ message: "scope-changed" });

  store = content.store;
  expect(await switching.apply("ws", approvalOf(proposal))).toMatchObject({
    status: "unresolved",
    groups: [{ error: "scope-changed", attempted: { records: true } }],
  });
  for (const { store } of [other, content]) expect(store.snapshot().pages).toHaveLength(1);

  store = content.store;
  expect(await switching.apply("ws", approvalOf(proposal), true)).toMatchObject({ status: "applied" });
  const { records: rows } = await service.state();
  expect(rows.filter(({ values }) => values.name === "Moreau")).toHaveLength(1);
});

it("applies nothing over another connection than the one that was reviewed", async () => {
  const { services, open, draft, content } = await createReview();
  const proposal = await draft([newPage("a")]);
  const records = { ...services.records, connectionIdentity: async () => "somebody else" };
  const applying = open({ records }).apply("ws", approvalOf(proposal));
  await expect(applying).rejects.toMatchObject({ message: "scope-changed" });
  expect(content.store.snapshot().pages).toHaveLength(1);
});
