/*
 * Takes proposals through drafting, approval, redrafting and listing, and checks both the answers
 * and what ends up in the pages, the records and the proposal files. Each test sets up a review of
 * its own, drafts changes in groups, and where it approves them, passes the drafted proposal
 * through approvalOf. The order of calls matters: a draft must leave pages and records as they
 * were, and an approval is refused once its proposal has moved on to another revision.
 */
import { readdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { registerChangeProposalHandlers } from "@main/changes/change-handlers";
import { createHostChannels } from "@main/ipc/channels";
import type { IpcContext } from "@main/ipc/context";
import { damagedFiles } from "@main/storage/damaged-files";
import { sha256 } from "@main/util/digest";
import type { ProposedChange } from "@shared/changes/change-proposals";
import type { PageDocument } from "@shared/content/page-document";
import { createPage } from "@test/support/content-store";
import { createFakeShell } from "@test/support/fake-shell";
import { expect, it, onTestFinished, vi } from "vitest";
import { approvalOf, createReview, newClient, newPage } from "./review";

it("shows what would change, writes nothing before the approval, and then exactly that", async () => {
  const { changes, draft, content, service, row } = await createReview();
  const rivera = service.reference("client", "client-rivera");
  // Compared again after drafting. The client's city is asked for separately, because the snapshot
  // holds pages and the row comes from the service.
  const before = content.store.snapshot();
  // The page names the change that makes its client, since there is no record yet to refer to.
  const proposal = await draft(
    [newClient("client", "Moreau"), newPage("moreau", { recordFrom: "client", body: "Likes trains." })],
    [{ kind: "record", id: "city", action: "update", reference: rivera, values: { city: "Porto" } }],
  );

  expect(proposal).toMatchObject({ status: "drafted", revision: 1 });
  expect(proposal.groups.map(({ diffs }) => diffs)).toMatchObject([
    [
      { kind: "record", before: null, after: { name: "Moreau", archived: false }, labels: { name: "Name" } },
      { id: "page:moreau", kind: "page", before: null, after: { body: "Likes trains.", trashed: false } },
    ],
    [{ kind: "record", before: { city: "Lisbon" }, after: { city: "Porto" } }],
  ]);
  expect(content.store.snapshot()).toEqual(before);
  expect((await row(rivera))?.values.city).toBe("Lisbon");

  const applied = await changes.apply("ws", approvalOf(proposal));
  expect(applied).toMatchObject({ status: "applied", approval: { actor: "local-desktop-user" } });
  // What is read back must equal the answer, so the answer can't be ahead of what was stored.
  expect(await changes.list("ws")).toEqual([applied]);
  expect((await row(rivera))?.values.city).toBe("Porto");
  // After applying, the binding is a real reference in place of the change id, and it leads to the
  // new client.
  const bound = content.page("moreau").recordBinding!;
  expect((await row(bound))?.values.name).toBe("Moreau");
});

it("lets each change of a group find the pages as the earlier ones leave them", async () => {
  const { changes, draft, content, service } = await createReview();
  content.run(createPage("a", { body: "old" }));
  const recordBinding = service.reference("trip", "trip-lisbon");
  content.run(createPage("b", { title: "trip-lisbon · Lisbon", recordBinding }));
  // Page a starts at revision 1; the first change raises it to 2, which the third expects. Moving
  // b below a must therefore not raise the revision of a.
  const proposal = await draft([
    { kind: "page", id: "1", action: "update", pageId: "a", expectedRevision: 1, body: "new" },
    { kind: "page", id: "2", action: "move", pageId: "b", parentId: "a" },
    { kind: "page", id: "3", action: "trash", pageId: "a", expectedRevision: 2 },
  ]);
  // Three changes give two diffs, because the update and the trashing of a fall together.
  expect(proposal.groups[0]?.diffs.map(({ label }) => label)).toEqual(["a", "Lisbon"]);
  expect(proposal.groups[0]?.diffs[1]?.pageNames).toMatchObject({ a: "a" });
  await changes.apply("ws", approvalOf(proposal));
  expect(content.page("a")).toMatchObject({ body: "new", trashRootId: "a" });
  // b went into the trash with a, since it had been moved below it. Restoring a therefore brings b
  // back too.
  expect(content.page("b")).toMatchObject({ parentId: "a", trashRootId: "a" });

  const restoring = await draft([{ kind: "page", id: "1", action: "restore", pageId: "a" }]);
  await changes.apply("ws", approvalOf(restoring));
  expect(content.page("b").trashRootId).toBeNull();
});

it("shows what was drafted in private without a word to the service", async () => {
  const { changes, content, service } = await createReview();
  content.run(createPage("a", { body: "old" }));
  const rivera = service.reference("client", "client-rivera");
  const draft = (...list: ProposedChange[]) =>
    changes.prepare(
      "ws",
      { title: "A", groups: [{ id: "g", title: "", dependsOn: [], changes: list }] },
      true,
    );
  // A page alone is drafted at once. The next list, with record changes in it, stays unsent.
  expect(await draft(newPage("b"))).toMatchObject({ status: "drafted" });

  const unsent = await draft(
    newClient("client", "Moreau"),
    { kind: "record", id: "old", action: "archive", reference: rivera },
    newPage("moreau", { recordFrom: "client" }),
    { kind: "page", id: "text", action: "update", pageId: "a", body: "new" },
    { kind: "page", id: "gone", action: "trash", pageId: "a" },
  );
  expect(unsent.status).toBe("unsent");
  expect(unsent.groups[0]?.diffs).toMatchObject([
    { label: "Client", labels: { name: "Name" }, before: null, after: { name: "Moreau" } },
    { label: "Rivera family", before: { archived: false }, after: { archived: true } },
    { label: "moreau", before: null, after: { recordBinding: "client" } },
    { label: "a", before: { body: "old" }, after: { body: "new" } },
    { label: "a", before: { trashed: false }, after: { trashed: true } },
  ]);
  const missing = draft(newClient("c", "C"), { kind: "page", id: "p", action: "update", pageId: "nowhere" });
  await expect(missing).rejects.toMatchObject({ message: "missing" });
  // The whole log is searched, so the name may not turn up in any request.
  expect(JSON.stringify(await service.log())).not.toContain("Moreau");
});

it("lets a new text replace the document that would hide it", async () => {
  const { draft, content } = await createReview();
  const document: PageDocument = [{ id: "p", type: "paragraph", props: {}, content: [], children: [] }];
  content.run(createPage("a", { document, body: "old" }));
  const renamed = await draft([{ kind: "page", id: "1", action: "update", pageId: "a", title: "A" }]);
  expect(renamed.groups[0]?.diffs[0]?.after.document).toEqual(document);
  // The new text replaces the words in the document, and the block keeps its id p. The renaming
  // above was not approved, so this draft starts from the same page.
  const rewritten = await draft([{ kind: "page", id: "1", action: "update", pageId: "a", body: "new" }]);
  expect(rewritten.groups[0]?.diffs[0]?.after).toMatchObject({
    body: "new",
    document: [{ id: "p", content: [{ text: "new" }] }],
  });
});

it("refuses changes that lead nowhere, meet, or rest on something old", async () => {
  const { draft, content, service } = await createReview();
  content.run(createPage("a"));
  const rename = (id: string, fields: object = {}): ProposedChange => ({
    kind: "page",
    id,
    action: "update",
    pageId: "a",
    title: "A",
    ...fields,
  });
  const unknown = service.reference("client", "nobody");
  // Each case pairs the groups with the expected code. The same page in two groups overlaps, while
  // one group may touch a page twice if the change ids differ. A page made in a group can't be
  // updated there: its rename is answered with missing.
  const cases: [ProposedChange[][], string][] = [
    [[[rename("1")], [rename("2")]], "overlapping-groups"],
    [[[rename("1", { expectedRevision: 7 })]], "conflict"],
    [[[rename("1", { pageId: "nowhere" })]], "missing"],
    [[[newPage("b"), rename("1", { pageId: "b" })]], "missing"],
    [[[newPage("b", { title: "" })]], "invalid"],
    [[[newPage("b", { reference: unknown })]], "invalid"],
    [[[rename("1"), rename("1")]], "invalid"],
  ];
  for (const [groups, code] of cases) {
    await expect(draft(...groups), JSON.stringify(groups)).rejects.toMatchObject({ message: code });
  }
});

it("drafts a proposal anew and keeps what it was", async () => {
  const { changes, draft, services } = await createReview();
  const first = await draft([newPage("a")]);
  const anew = (proposalId: string, expectedRevision: number) =>
    changes.prepare("ws", {
      title: " Second ",
      proposalId,
      expectedRevision,
      groups: [{ id: "g", title: "", dependsOn: [], changes: [newPage("b")] }],
    });
  // With requestChanges the proposal stays open for a new draft under the same id, and its
  // revision doesn't move yet.
  await changes.discard("ws", { id: first.id, revision: 1, requestChanges: true });
  expect(await changes.read("ws", first.id)).toMatchObject({ status: "changes-requested", revision: 1 });
  // Left by an attempt that was cut short.
  const folder = join(services.directory, "reviewed-changes", sha256('"ws"'));
  writeFileSync(join(folder, `history-${first.id}-1.json`), "{}");
  expect(await anew(first.id, 1)).toMatchObject({
    id: first.id,
    revision: 2,
    title: "Second",
    status: "drafted",
  });
  await expect(anew(first.id, 1)).rejects.toThrow("conflict");
  await expect(changes.apply("ws", approvalOf(first))).rejects.toThrow("conflict");
  // The two refused calls above leave no further file, neither a second history nor a temporary
  // one.
  expect(readdirSync(folder).sort()).toEqual([`history-${first.id}-1.json`, `proposal-${first.id}.json`]);

  // Once applied, the proposal can neither be drafted anew nor discarded, even with the right
  // revision.
  await changes.apply("ws", approvalOf(await changes.read("ws", first.id)));
  await expect(anew(first.id, 2)).rejects.toThrow("conflict");
  await expect(changes.discard("ws", { id: first.id, revision: 2 })).rejects.toThrow("conflict");
});

it("applies only what was approved, with all it depends on", async () => {
  const { changes, content } = await createReview();
  const group = (id: string, dependsOn: string[] = []) => ({
    id,
    title: id,
    dependsOn,
    changes: [newPage(id)],
  });
  const input = { title: "Pages", groups: [group("a"), group("b", ["a"]), group("c")] };
  const proposal = await changes.prepare("ws", input);
  const approve = (...groups: string[]) => changes.apply("ws", approvalOf(proposal, groups));

  // b needs a, so b alone is refused; an unknown id is refused alike, and a repeated one as
  // invalid. None of these uses up the proposal, or the approval of a and b below would fail.
  await expect(approve("b")).rejects.toThrow("dependencies");
  await expect(approve("a", "z")).rejects.toThrow("dependencies");
  await expect(approve("a", "a")).rejects.toThrow("invalid");
  await expect(changes.apply("ws", approvalOf(proposal), true)).rejects.toThrow("conflict");
  expect(await approve("a", "b")).toMatchObject({ status: "partially-applied" });
  expect(content.store.snapshot().pages.map(({ id }) => id)).toEqual(["home", "a", "b"]);
  // The proposal takes no second approval: c was left out above and can't be approved here later.
  await expect(approve("c")).rejects.toThrow("conflict");
  await expect(changes.apply("ws", approvalOf(proposal), true)).rejects.toThrow("conflict");
});

it("applies a group whose page got a new neighbour from the group before", async () => {
  const { changes, draft, content } = await createReview();
  content.run(createPage("last"));
  // The second group is drafted before the page new exists. Writing the first group must not count
  // as a change to the page last.
  const proposal = await draft(
    [newPage("new")],
    [{ kind: "page", id: "rename", action: "update", pageId: "last", title: "Renamed" }],
  );
  expect(await changes.apply("ws", approvalOf(proposal))).toMatchObject({ status: "applied" });
  expect(content.page("last").title).toBe("Renamed");
});

it("answers the page with the proposal, or with the code of a refusal", async () => {
  const { changes } = await createReview();
  const shell = createFakeShell();
  registerChangeProposalHandlers(createHostChannels(shell.ipc) as IpcContext, changes);
  const page = shell.openPage().bridge.changes;
  const input = { title: "A", groups: [{ id: "g", title: "", dependsOn: [], changes: [newPage("a")] }] };

  const drafted = await page.prepare("ws", input);
  if (!drafted.ok) throw new Error(drafted.error);
  const approval = approvalOf(drafted.value);
  // Nothing has been approved yet, so there is nothing to retry.
  expect(await page.retry("ws", approval)).toEqual({ ok: false, error: "conflict" });
  expect(await page.apply("ws", approval)).toMatchObject({ ok: true, value: { status: "applied" } });
  expect(await page.revert("ws", drafted.value.id)).toMatchObject({ ok: true, value: { revision: 1 } });
  expect(await page.list("x".repeat(101))).toEqual({ ok: false, error: "invalid" });
  // This id is refused for its form; a well-formed one that nobody knows gets unresolved instead.
  expect(await page.read("ws", "../proposal")).toEqual({ ok: false, error: "invalid" });
  expect(await page.read("ws", "unknown")).toEqual({ ok: false, error: "unresolved" });
  expect(await page.commsReady("ws", { id: "unknown", revision: 1 })).toEqual({
    ok: false,
    error: "missing",
  });
  // A page from another address gets no result with a code: the call itself rejects.
  const stranger = shell.openPage({ url: "https://example.com/" }).bridge.changes;
  await expect(stranger.apply("ws", approval)).rejects.toThrow("Unauthorized IPC sender");
});

it("lists what can be read beside a damaged proposal, and names that one", async () => {
  const { changes, draft, services } = await createReview();
  const [sound, damaged] = [await draft([newClient("a", "Moreau")]), await draft([newClient("b", "Costa")])];
  const file = `proposal-${damaged.id}.json`;
  // Found by the file's name, so the test needn't know what the folder is called.
  const [folder] = readdirSync(services.directory, { recursive: true, encoding: "utf8" })
    .filter((path) => path.endsWith(file))
    .map((path) => dirname(join(services.directory, path)));
  // As a power cut leaves it.
  writeFileSync(join(folder!, file), "\0".repeat(100));
  const named = vi.fn();
  // damagedFiles is shared by the whole module, so the listener has to go when the test ends.
  onTestFinished(damagedFiles.on(named));
  // Two looks but one report: the second listing stays silent about the same file.
  for (let look = 0; look < 2; look++) expect(await changes.list("ws")).toEqual([sound]);
  expect(named.mock.calls).toEqual([[join(folder!, file), expect.stringContaining(file)]]);
});
