import { cpSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { contentBacklinks } from "@main/references/backlinks";
import { resolveContentReference } from "@main/references/resolve-content";
import { checkSearch, searchContentReferences } from "@main/references/search-content";
import type { PageBlock } from "@shared/content/page-document";
import type { ContentReference, LocalReference } from "@shared/content/workspace-references";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { openRegistry } from "@test/support/content-registry";
import { createPage } from "@test/support/content-store";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

const text = (value: string) => [{ type: "text" as const, text: value, styles: {} }];
const paragraph = (id: string, value: string, children: PageBlock[] = []): PageBlock => ({
  id,
  type: "paragraph",
  props: {},
  content: text(value),
  children,
});
const heading = (id: string, value: string, level: 1 | 2): PageBlock => ({
  id,
  type: "heading",
  props: { level },
  content: text(value),
  children: [],
});
const link = (id: string, target: ContentReference): PageBlock =>
  ({
    ...paragraph(id, ""),
    content: [...text("See "), { type: "reference", props: { ...target, label: "it", view: "inline" } }],
  }) as PageBlock;

const idOf = (registry: WorkspaceContentRegistry, workspace: string) =>
  registry.get(workspace).snapshot().contentWorkspaceId!;

function reference(
  registry: WorkspaceContentRegistry,
  workspace: string,
  itemId: string,
  fields: Partial<LocalReference> = {},
): LocalReference {
  return {
    authority: "workspace-content",
    workspaceId: idOf(registry, workspace),
    itemId,
    targetKind: "page",
    blockId: "",
    revision: 0,
    ...fields,
  };
}

async function search(registry: WorkspaceContentRegistry, workspaceId: string, scope: string, query: string) {
  const found = await searchContentReferences(
    registry,
    await checkSearch(registry, { workspaceId, scope, query }),
  );
  return found.map(
    ({ reference: { targetKind }, label, workspaceName }) => `${workspaceName} ${targetKind} ${label}`,
  );
}

it("finds pages, sections, files and blocks, the nearest first", async () => {
  const { registry } = openRegistry("Trips", "Office");
  registry.get("personal-content").command({ type: "initialize", starter: "blank" });
  const document = [
    heading("h", "Porto by train", 1),
    paragraph("p", " ", [paragraph("q", "The train to PORTO leaves")]),
  ];
  for (const id of ["Trips", "Office", "personal-content"]) {
    registry.get(id).command(createPage("porto", { title: "Porto", document }));
  }
  registry.get("Trips").command(createPage("gone", { title: "Porto, old" }));
  registry
    .get("Trips")
    .command({ type: "trash-page", id: "gone", expectedPages: [{ id: "gone", revision: 1 }] });
  registry.get("Trips").ingest("op", "train to Porto.txt", Buffer.from("x"), "asset", null);

  const trips = [
    "Trips page Porto",
    "Trips section Porto by train",
    "Trips file train to Porto.txt",
    "Trips block The train to PORTO leaves",
  ];
  expect(await search(registry, "Trips", "workspace", "porto")).toEqual(trips);
  // The title of the page and the name of the workspace count too.
  expect(await search(registry, "Trips", "workspace", "  TRIPS leaves porto ")).toEqual(trips.slice(3));
  const local = await search(registry, "Trips", "local", "porto");
  expect(local.slice(0, 4)).toEqual(trips);
  expect(local.slice(4)).toEqual([
    "Personal page Porto",
    "Personal section Porto by train",
    "Personal block The train to PORTO leaves",
  ]);
  expect((await search(registry, "Trips", "all", "porto")).slice(7)).toHaveLength(3);
  expect((await search(registry, "Trips", "workspace", "")).length).toBeGreaterThan(4);
  await expect(search(registry, "nowhere", "all", "")).rejects.toMatchObject({ code: "invalid" });
  await expect(search(registry, "Trips", "all", "x".repeat(201))).rejects.toMatchObject({ code: "invalid" });
});

it("finds a page without blocks by its text, and a table by cells that stand apart", async () => {
  const { registry } = openRegistry("Trips");
  const run = registry.get("Trips").command.bind(registry.get("Trips"));
  const rows = ["Boat", "Ferry"].map((name) => ({ cells: [text(name), [], text("90 €")] }));
  const table = { type: "tableContent", columnWidths: [null, null, null], rows };
  const document = [{ ...paragraph("t", ""), type: "table", content: table } as unknown as PageBlock];
  run(createPage("prices", { title: "Prices", document }));
  run(createPage("answer", { title: "Packing", body: "Take the **Ferry**, and a snorkel." }));
  run(createPage("ferry", { title: "To the ferry", body: "Ferry" }));
  expect(await search(registry, "Trips", "workspace", "ferry")).toEqual([
    "Trips page To the ferry",
    "Trips block Boat 90 € Ferry 90 €",
    "Trips page Packing",
  ]);
  expect(await search(registry, "Trips", "workspace", "packing snorkel")).toEqual(["Trips page Packing"]);
});

it("lists the first forty of many, however many fit", async () => {
  const { registry } = openRegistry("Trips");
  const lines = Array.from({ length: 300 }, (_, line) => paragraph(`b${line}`, `day ${String(999 - line)}`));
  registry.get("Trips").command(createPage("days", { document: lines }));
  const found = await search(registry, "Trips", "workspace", "day ");
  expect(found).toHaveLength(40);
  expect(found.slice(0, 3)).toEqual(["Trips page days", "Trips block day 700", "Trips block day 701"]);

  // A file has a place among them, also where as many pages and headings fit.
  const headings = Array.from({ length: 50 }, (_, line) => heading(`h${line}`, `day ${line}`, 1));
  registry.get("Trips").command(createPage("plan", { document: headings }));
  registry.get("Trips").ingest("op", "day tickets.txt", Buffer.from("x"), "asset", null);
  const mixed = await search(registry, "Trips", "workspace", "day");
  expect(mixed).toHaveLength(40);
  expect(mixed.at(-1)).toBe("Trips file day tickets.txt");
});

it("says of files that are called alike where they lie", async () => {
  const { registry } = openRegistry("Trips");
  const store = registry.get("Trips");
  for (const title of ["Lima", "Porto"]) store.command(createPage(title, { title }));
  store.ingest("a", "invoice.txt", Buffer.from("a"), "asset", "Lima");
  store.ingest("b", "invoice.txt", Buffer.from("b"), "asset", "Porto");
  store.ingest("c", "invoice 2.txt", Buffer.from("c"), "asset", "Porto");
  const input = await checkSearch(registry, { workspaceId: "Trips", scope: "workspace", query: "invoice" });
  const found = await searchContentReferences(registry, input);
  expect(found.map(({ label, breadcrumb }) => `${label} ${breadcrumb}`).sort()).toEqual([
    "invoice 2.txt ",
    "invoice.txt Lima",
    "invoice.txt Porto",
  ]);
});

it("shows what a reference means at its revision, or why it can't", async () => {
  const { registry } = openRegistry("Trips");
  const store = registry.get("Trips");
  const state = async (itemId: string, fields?: Partial<LocalReference>) =>
    resolveContentReference(registry, reference(registry, "Trips", itemId, fields));
  const before = [heading("a", "Day one", 1), paragraph("b", "Arrive"), heading("c", "Day two", 1)];
  store.command(createPage("plan", { title: "Plan", document: before }));
  store.command({
    type: "save-page",
    id: "plan",
    expectedRevision: 1,
    title: "New plan",
    body: "",
    blocks: [],
    document: [paragraph("z", "Changed")],
  });
  store.command(createPage("note", { title: "Note", body: "n".repeat(20_001) }));
  store.ingest("op", "offer.txt", Buffer.from("x"), "asset", null);
  const file = store.snapshot().items[0]!.id;

  expect(await state("plan")).toMatchObject({ state: "ready", title: "New plan", revision: 2, body: "" });
  expect(await state("plan", { revision: 1, targetKind: "section", blockId: "a" })).toEqual({
    state: "ready",
    workspaceId: "Trips",
    workspaceName: "Trips",
    title: "Day one",
    revision: 1,
    body: "",
    document: before.slice(0, 2),
    truncated: false,
  });
  expect(await state("note")).toMatchObject({ body: "n".repeat(20_000), document: [], truncated: true });
  expect(await state(file, { targetKind: "file" })).toMatchObject({ title: "offer.txt", revision: 1 });
  expect(await state(file, { targetKind: "file", revision: 7 })).toEqual({ state: "missing-revision" });
  expect(await state("plan", { revision: 9 })).toEqual({ state: "missing-revision" });
  expect(await state("plan", { targetKind: "block", blockId: "a" })).toEqual({ state: "missing-block" });
  expect(await state("note", { targetKind: "block", blockId: "a" })).toEqual({ state: "missing-block" });
  expect(await state("nothing")).toEqual({ state: "missing" });
  expect(await state("plan", { workspaceId: "elsewhere" })).toEqual({ state: "unavailable" });
  store.command({ type: "trash-page", id: "plan", expectedPages: [{ id: "plan", revision: 2 }] });
  expect(await state("plan", { targetKind: "block", blockId: "z" })).toEqual({ state: "trashed" });
  await expect(resolveContentReference(registry, { itemId: "plan" })).rejects.toMatchObject({
    code: "invalid",
  });
});

it("lists who points at a page, across stores, and says when some can't be read", async () => {
  const { registry, projects } = openRegistry("Trips", "Office");
  const target = reference(registry, "Trips", "plan");
  registry.get("Trips").command(createPage("plan"));
  registry.get("Office").command(createPage("memo", { title: "Memo", document: [link("l", target)] }));
  const memo = {
    reference: reference(registry, "Office", "memo", { targetKind: "block", blockId: "l" }),
    workspaceName: "Office",
    title: "Memo",
    snippet: "See it",
    ordinal: 1,
  };
  expect(await contentBacklinks(registry, target)).toEqual({ items: [memo], incomplete: false });

  const broken = tempDir();
  mkdirSync(join(broken, "workspace-content/.zol/state"), { recursive: true });
  writeFileSync(join(broken, "workspace-content/.zol/state/workspace.sqlite"), "no database");
  projects.push({ id: "Broken", name: "Broken", path: broken } as WorkspaceRecord);
  expect(await contentBacklinks(registry, target)).toEqual({ items: [memo], incomplete: true });
  expect(await search(registry, "Trips", "all", "memo")).toEqual(["Office page Memo", "Office block See it"]);
  await expect(search(registry, "Broken", "workspace", "")).rejects.toThrow();

  const many = Array.from({ length: 250 }, (_, place) => link(`l${place}`, target));
  registry.get("Trips").command(createPage("index", { document: many }));
  const { items, incomplete } = await contentBacklinks(registry, target);
  expect([items.length, incomplete]).toEqual([200, true]);
});

it("takes two copies of a store for neither, unless one of them asks", async () => {
  const { registry, projects } = openRegistry("Trips", "Office");
  const target = reference(registry, "Trips", "plan");
  registry.get("Trips").command(createPage("plan"));
  registry.get("Trips").command(createPage("index", { title: "Index", document: [link("l", target)] }));
  registry.close();
  // The same folder twice is one store, a copied folder another with the same id.
  projects.push({ ...projects[0]!, id: "Again", name: "Again" });
  expect(await resolveContentReference(registry, target)).toMatchObject({ workspaceName: "Trips" });
  const copy = tempDir();
  registry.close();
  cpSync(projects[0]!.path, copy, { recursive: true });
  projects.push({ ...projects[0]!, id: "Copy", name: "Copy", path: copy });
  expect(await resolveContentReference(registry, target)).toEqual({ state: "ambiguous" });
  expect(await contentBacklinks(registry, target)).toEqual({ items: [], incomplete: true });
  expect(await search(registry, "Office", "all", "plan")).toEqual([]);

  for (const id of ["Trips", "Copy"]) {
    for (const scope of ["workspace", "all"])
      expect(await search(registry, id, scope, "plan")).toEqual([`${id} page plan`]);
    expect(await resolveContentReference(registry, target, id)).toMatchObject({ workspaceId: id });
    const { items, incomplete } = await contentBacklinks(registry, target, id);
    expect([items.map(({ workspaceName }) => workspaceName), incomplete]).toEqual([[id], false]);
  }
});
