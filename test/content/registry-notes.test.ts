import { linkSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import { transaction } from "@main/content/store/transaction";
import { MAX_PAGES } from "@shared/content/page-tree";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { contentPage } from "@test/support/content";
import { openRegistry } from "@test/support/content-registry";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const note = (id: string, scope = "global", title = id) => ({
  id,
  scope,
  title,
  body: `Text of ${id}`,
  tags: ["old"],
  createdAt: 5,
  updatedAt: 6,
});

/** A data folder of an older version, with workspace "a". */
function oldNotes(notes: unknown) {
  const folder = tempDir("data");
  const path = (name: string) => join(folder, name);
  const write = (content: unknown) => writeFileSync(path("notes.json"), JSON.stringify({ notes: content }));
  write(notes);
  const project = { id: "a", name: "a", path: tempDir() } as WorkspaceRecord;
  /** The application, started anew. */
  const open = () => new WorkspaceContentRegistry(folder, () => [project]);
  const pagesOf = (registry: WorkspaceContentRegistry, id: string) =>
    registry
      .get(id)
      .snapshot()
      .pages.filter((page) => page.id !== "home");
  return { path, write, open, pagesOf };
}

test("notes of older versions become pages, once, and wait where their workspace is gone", async () => {
  const notes = [note("n1"), note("__proto__", "a"), note("lost", "gone"), note("n1"), { id: 5 }];
  const { open, pagesOf } = oldNotes(notes);
  const registry = open();
  const pending = [
    { id: "lost", title: "lost", scope: "gone", error: "missing" },
    { id: "n1", title: "n1", scope: "global", error: "invalid" },
    { id: "", title: "", scope: "", error: "invalid" },
  ];
  expect((await registry.migrate()).migration).toEqual({ imported: 2, pending, error: null });
  expect(pagesOf(registry, "personal-content")).toMatchObject([
    { id: "n1", body: "Text of n1", tags: ["old"], isPrompt: true, createdAt: 5, updatedAt: 6 },
  ]);

  const next = open();
  expect((await next.migrate("lost", "a")).migration).toMatchObject({ imported: 3, error: null });
  expect(pagesOf(next, "a").map(({ id }) => id)).toEqual(["__proto__", "lost"]);
  expect((await open().migrate()).migration.imported).toBe(3);
});

test("goes on after a crash between the page and its entry in the journal", async () => {
  const { open, path, pagesOf } = oldNotes([note("n1")]);
  const registry = open();
  await registry.migrate();
  const journal = JSON.parse(readFileSync(path("notes-migration.json"), "utf8"));
  journal.n1.complete = false;
  writeFileSync(path("notes-migration.json"), JSON.stringify(journal));
  expect((await open().migrate("n1", "a")).migration.pending).toMatchObject([{ error: "conflict" }]);
  expect((await open().migrate()).migration).toMatchObject({ imported: 1, pending: [] });
  expect(pagesOf(registry, "personal-content")).toHaveLength(1);

  // The personal space was replaced by another store meanwhile.
  journal.n1.contentWorkspaceId = "another";
  writeFileSync(path("notes-migration.json"), JSON.stringify(journal));
  expect((await open().migrate()).migration.pending).toMatchObject([{ error: "conflict" }]);
});

test("a note that finds its store full can go to another one", async () => {
  const { open, pagesOf } = oldNotes([note("n1")]);
  const personal = open().get("personal-content");
  personal.command({ type: "initialize", starter: "blank" });
  transaction(personal, "fill", ({ pages }) => {
    for (let count = 1; count < MAX_PAGES; count++) pages.push(contentPage(`p${count}`));
  });
  expect((await open().migrate()).migration.pending).toMatchObject([{ id: "n1", error: "limit" }]);
  const next = open();
  expect((await next.migrate("n1", "a")).migration).toMatchObject({ imported: 1, pending: [] });
  expect(pagesOf(next, "a")).toMatchObject([{ id: "n1", body: "Text of n1" }]);
});

test.each<[string, string, (old: ReturnType<typeof oldNotes>) => void]>([
  ["notes that were edited since", "conflict", ({ write }) => write([note("n2")])],
  ["a file with a second name", "path", ({ path }) => linkSync(path("notes.json"), path("other"))],
  ["a damaged journal", "storage", ({ path }) => writeFileSync(path("notes-migration.json"), "{")],
])("stops at %s", async (_fault, error, spoil) => {
  const old = oldNotes([note("n1")]);
  await old.open().migrate();
  spoil(old);
  expect((await old.open().migrate()).migration).toEqual({ imported: 0, pending: [], error });
});

test("without old notes there is nothing to do", async () => {
  const { registry } = openRegistry("a");
  const { migration, workspaces } = await registry.migrate();
  expect(migration).toEqual({ imported: 0, pending: [], error: null });
  expect(workspaces.map(({ id, status }) => [id, status])).toEqual([
    ["personal-content", "uninitialized"],
    ["a", "ready"],
  ]);
});
