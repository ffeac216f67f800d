import type { ChangeServices } from "@main/changes/change-scope";
import { createPage } from "@test/support/content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview, newClient, newPage } from "./review";

type Review = Awaited<ReturnType<typeof createReview>>;

/** Services of a host that dies in the given exchange with store or service: all is carried out, and no answer comes. */
function dyingAt(step: number, { services, content }: Review) {
  let count = 0;
  let die = () => {};
  const death = new Promise<"died">((resolve) => {
    die = () => resolve("died");
  });
  const passing = async () => {
    count++;
    if (count < step) return;
    die();
    await new Promise(() => {});
  };
  const mortal =
    <Args extends unknown[], Value>(work: (...args: Args) => Value | Promise<Value>) =>
    async (...args: Args): Promise<Value> => {
      const value = await work(...args);
      await passing();
      return value;
    };

  const { records } = services;
  const store = new Proxy(content.store, {
    get(target, name) {
      const member = Reflect.get(target, name);
      if (typeof member !== "function") return member;
      const method = member.bind(target);
      return ["applyChanges", "appliedChanges", "prepareChanges"].includes(String(name))
        ? mortal(method)
        : method;
    },
  });
  const dying: ChangeServices = {
    ...services,
    stores: { store: () => store },
    records: { ...records, record: mortal(records.record), recordChanges: mortal(records.recordChanges) },
  };
  return { dying, death };
}

it("writes everything once, whenever the host dies in between", async () => {
  const review = await createReview();
  const { open, draft, content, service } = review;
  let step = 0;
  let outcome: unknown = "died";
  while (outcome === "died") {
    step++;
    const name = `step-${step}`;
    const proposal = await draft(
      [newClient("client", name), newPage(name, { recordFrom: "client" })],
      [newPage(`${name}-second`)],
    );
    const { dying, death } = dyingAt(step, review);
    outcome = await Promise.race([open(dying).apply("ws", approvalOf(proposal)), death]);

    const restarted = open();
    if (outcome === "died") {
      const [left] = await restarted.list("ws");
      expect(left, name).toMatchObject({ id: proposal.id, status: "unresolved" });
      await expect(restarted.apply("ws", approvalOf(proposal)), name).rejects.toThrow("conflict");
      const finished = await restarted.apply("ws", approvalOf(proposal), true);
      expect(finished.status, name).toBe("applied");
    }
    const { records } = await service.state();
    expect(
      records.filter(({ values }) => values.name === name),
      name,
    ).toHaveLength(1);
    expect(content.page(name).revision).toBe(1);
    expect(content.page(`${name}-second`).revision).toBe(1);
  }
  // A client and two pages can't be written in fewer exchanges.
  expect(step).toBeGreaterThan(10);
}, 60_000);

it("leaves a write open when its answer is lost, and finds it done on the next try", async () => {
  const { changes, draft, service, row, content } = await createReview();
  const proposal = await draft([newClient("client", "Moreau"), newPage("moreau", { recordFrom: "client" })]);
  const approval = approvalOf(proposal);

  await service.fault({ path: "/changes/apply", mode: "drop-before" });
  const open = await changes.apply("ws", approval);
  expect(open).toMatchObject({
    status: "unresolved",
    groups: [{ status: "unresolved", attempted: { records: true }, error: "offline" }],
  });
  const anew = { title: "Again", proposalId: open.id, expectedRevision: 1, groups: [] };
  const groups = proposal.groups.map(({ id, title, dependsOn, changes }) => ({
    id,
    title,
    dependsOn,
    changes,
  }));
  await expect(changes.prepare("ws", { ...anew, groups })).rejects.toThrow("conflict");
  await expect(changes.discard("ws", { id: open.id, revision: 1 })).rejects.toThrow("conflict");

  await service.fault({ path: "/changes/apply", mode: "drop-after" });
  expect(await changes.apply("ws", approval, true)).toMatchObject({ status: "unresolved" });
  // Somebody goes on with what was written.
  await service.record("client", proposal.groups[0]!.records!.bindings.client!.recordId, { phone: "1" });
  const sent = (await service.log()).length;
  expect(await changes.apply("ws", approval, true)).toMatchObject({ status: "applied" });
  const later = (await service.log()).slice(sent).map(({ path }) => path);
  expect(later.filter((path) => path.endsWith("/changes/apply"))).toEqual([]);
  expect((await row(content.page("moreau").recordBinding!))?.values.name).toBe("Moreau");
});

it("has the marker of a write on disk before the write is sent", async () => {
  const { services, open, draft } = await createReview();
  const proposal = await draft([newClient("client", "Moreau")]);
  const { records } = services;
  const seen: unknown[] = [];
  const watched = open({
    records: {
      ...records,
      async recordChanges(id, action, selection) {
        if (action === "apply") seen.push((await open().read("ws", proposal.id)).groups[0]?.attempted);
        return records.recordChanges(id, action, selection);
      },
    },
  });
  await watched.apply("ws", approvalOf(proposal));
  expect(seen).toEqual([{ records: true }]);
});

it("offers a new review when records or pages moved on, and writes nothing", async () => {
  const { changes, draft, service, row, content } = await createReview();
  const rivera = service.reference("client", "client-rivera");
  const proposal = await draft([
    { kind: "record", id: "city", action: "update", reference: rivera, values: { city: "Porto" } },
    newPage("a"),
  ]);
  await service.record("client", "client-rivera", { phone: "1" });
  const refused = await changes.apply("ws", approvalOf(proposal));
  expect(refused).toMatchObject({ status: "conflicted", groups: [{ error: "conflict" }] });
  expect(refused.groups[0]).not.toHaveProperty("attempted");
  expect((await row(rivera))?.values.city).toBe("Lisbon");
  expect(content.store.snapshot().pages).toHaveLength(1);

  const renaming = await draft([{ kind: "page", id: "r", action: "update", pageId: "home", title: "Mine" }]);
  const { title, blocks, body, revision } = content.page("home");
  content.run({ type: "save-page", expectedRevision: revision, title, blocks, body: `${body} more` });
  expect(await changes.apply("ws", approvalOf(renaming))).toMatchObject({ status: "conflicted" });
  expect(content.page("home").title).toBe(title);
});

it("can be given up when it was stopped before anything was sent", async () => {
  const { changes, draft, content } = await createReview();
  content.run(createPage("a"));
  const proposal = await draft([{ kind: "page", id: "r", action: "update", pageId: "a", title: "A" }]);
  content.run({ type: "trash-page", id: "a", expectedPages: [{ id: "a", revision: 1 }] });
  const { id, revision, status } = await changes.apply("ws", approvalOf(proposal));
  expect(status).toBe("unresolved");
  expect(await changes.discard("ws", { id, revision })).toMatchObject({ status: "discarded" });
  // Nothing remains to be done of it.
  expect(await changes.read("ws", id)).not.toHaveProperty("approval");
});

it("keeps what is written when a later group fails", async () => {
  const { changes, draft, service, content } = await createReview();
  const proposal = await draft([newPage("a")], [newClient("client", "Moreau")], [newPage("c")]);
  await service.fault({ path: "/changes/apply", mode: "refuse", status: 503 });
  const stopped = await changes.apply("ws", approvalOf(proposal));
  expect(stopped.status).toBe("partially-applied");
  expect(stopped.groups.map(({ status }) => status)).toEqual(["applied", "unresolved", "drafted"]);
  expect(await changes.apply("ws", approvalOf(proposal), true)).toMatchObject({ status: "applied" });
  expect(content.store.snapshot().pages.map(({ id }) => id)).toEqual(["home", "a", "c"]);
});

it("counts as applied only what can be read back", async () => {
  const { services, open, draft, service } = await createReview();
  const rivera = service.reference("client", "client-rivera");
  const proposal = await draft([
    { kind: "record", id: "city", action: "update", reference: rivera, values: { city: "Porto" } },
  ]);
  const { records } = services;
  const overtaken = open({
    records: {
      ...records,
      async recordChanges(id, action, selection) {
        const set = await records.recordChanges(id, action, selection);
        if (action === "apply") await service.record("client", "client-rivera", { city: "Faro" });
        return set;
      },
    },
  });
  expect(await overtaken.apply("ws", approvalOf(proposal))).toMatchObject({
    status: "partially-applied",
    groups: [{ status: "partially-applied", error: "readback-conflict" }],
  });
});
