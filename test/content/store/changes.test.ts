/*
 * Puts changes to a workspace store through the cases where they must commit whole, be refused
 * whole or be previewed first. The tests make their own store, change it through commands or
 * through a bare transaction whose callback edits the state, and compare the snapshot with one
 * taken earlier. What a snapshot doesn't show is checked beside it, in the events table, the
 * revision history, the plain page files or the database file itself. A prepared run goes from
 * prepareChanges to applyChanges, which takes it while its digest and page revisions still fit.
 */
import { readFileSync, rmSync } from "node:fs";
import { dirname } from "node:path";
import { pageBytes, publishPage } from "@main/content/store/page-files";
import { retain } from "@main/content/store/revisions";
import { transaction } from "@main/content/store/transaction";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import type { ContentCommand } from "@shared/content/content-command";
import { contentPage } from "@test/support/content";
import { createPage, createStore } from "@test/support/content-store";
import Sqlite from "better-sqlite3";
import { expect, test } from "vitest";

const code = (code: string) => expect.objectContaining({ code });

const savePage = (id: string, expectedRevision: number, title: string): ContentCommand => ({
  type: "save-page",
  id,
  expectedRevision,
  title,
  body: "",
  blocks: [],
});

const count = (store: ReturnType<typeof createStore>["store"], table: string) =>
  store.db?.prepare(`SELECT count(*) FROM ${table}`).pluck().get();

test("a change that changes nothing leaves no trace in the state, but keeps what it wrote beside it", () => {
  const { store } = createStore();
  const before = store.snapshot();
  transaction(store, "nothing", (state) => {
    // The same page made anew, with its keys in the same order.
    state.pages = state.pages.map((page) => ({ ...page }));
    retain(store, "kept", 1, Buffer.from("kept"), "user");
  });
  expect(store.snapshot()).toEqual(before);
  expect(count(store, "events")).toBe(1);
  expect(store.history("kept")).toHaveLength(1);
});

test("saving one page of many leaves nearly all of the database as it was", () => {
  const { store, path, run } = createStore();
  // A body is 9,000 letters of two UTF-8 bytes, so 100 pages come to 1,800,000 bytes, or about 439
  // blocks of 4,096. The bound of 400 below rests on this.
  const pages = Array.from({ length: 100 }, (_, index) =>
    contentPage(`page-${index}`, { body: "é".repeat(9_000) }),
  );
  transaction(store, "fill", (state) => {
    for (const page of pages) retain(store, page.id, 1, pageBytes(page), "user");
    state.pages.push(...pages);
  });
  for (const page of pages) publishPage(store, null, page);
  // Cuts the main database file into pieces of 4,096 bytes. Latin-1 turns one byte into one
  // character, so comparing the strings compares the bytes; UTF-8 would turn different invalid
  // bytes into the same replacement character.
  const blocks = () => {
    const bytes = readFileSync(path(".zol/state/workspace.sqlite"));
    return Array.from({ length: bytes.length / 4096 }, (_, at) =>
      bytes.toString("latin1", at * 4096, at * 4096 + 4096),
    );
  };
  const before = blocks();
  run({ ...savePage("home", 1, "Überfahrt"), body: "Nach Pico, früh." } as ContentCommand);
  const changed = blocks().filter((block, at) => block !== before[at]);
  expect(before.length).toBeGreaterThan(400);
  expect(changed.length).toBeLessThan(40);
});

test("a database that keeps its texts as UTF-16 stays readable", () => {
  const { store, path } = createStore();
  store.close();
  // The marker and the model file stay, so the folder looks like a store whose first start was cut
  // short before its database.
  for (const made of ["pages", ".zol/state/workspace.sqlite"]) rmSync(path(made), { recursive: true });
  const db = new Sqlite(path(".zol/state/workspace.sqlite"));
  // SQLite takes another encoding as long as the database is empty; creating a table fixes it in
  // the file before the store opens it.
  db.exec("PRAGMA encoding = 'UTF-16'; CREATE TABLE notes (text)");
  db.close();
  const open = () => new WorkspaceContentService("w", dirname(store.root));
  open().command({ type: "initialize", starter: "blank" });
  expect(open().snapshot().pages).toHaveLength(1);
});

test("a change is made whole or not at all", () => {
  const { store, refuses } = createStore();
  // The half revision is written before the change that breaks the state, so that a refusal has
  // something to roll back.
  const refusesChange = (code: string, change: Parameters<typeof transaction>[2]) =>
    refuses(code, () =>
      transaction(store, "broken", (state) => {
        retain(store, "half", 1, Buffer.from("half"), "user");
        change(state);
      }),
    );
  refusesChange("invalid", ({ pages }) => void pages.pop());
  refusesChange("invalid", ({ pages }) => void pages.push(contentPage("a", { parentId: "gone" })));
  // Together with the half, more than all revisions may take.
  refusesChange("limit", () => void retain(store, "all", 1, Buffer.alloc(200 * 1024 * 1024), "user"));
  expect(store.history("half")).toEqual([]);
  expect(count(store, "events")).toBe(1);
});

test("a full disk refuses a change and loses nothing", () => {
  const { store, run } = createStore();
  run(createPage("a"));
  const before = store.snapshot();
  const pages = store.db?.pragma("page_count", { simple: true });
  // Freezes the database at its present size. The limit belongs to a connection, so it has to be
  // set on the store's own. A body of 90,000 bytes takes about 22 pages of 4,096.
  store.db?.pragma(`max_page_count = ${pages}`);
  expect(() => run({ ...savePage("a", 1, "A"), body: "x".repeat(90_000) } as ContentCommand)).toThrow(
    code("SQLITE_FULL"),
  );
  expect(store.snapshot()).toEqual(before);
  store.db?.pragma("max_page_count = 1000000");
  expect(run(savePage("a", 1, "A")).revision).toBe(before.revision + 1);
});

test("nobody outside can change a store through what it gave or was given", () => {
  const { store, run, page } = createStore();
  const document = [{ id: "b", type: "paragraph" as const, props: {}, content: [], children: [] }];
  run(createPage("__proto__", { document }));
  // Both arrays are shortened from outside, the one handed in and the one handed out. The page
  // must keep its one block, and be found under an id that a plain object would take for its
  // prototype.
  document.pop();
  store.snapshot().pages.pop();
  expect(page("__proto__").document).toHaveLength(1);
});

test("a preview shows what a run will do, and only that can be applied", () => {
  const { store, clock, run, file } = createStore();
  run(createPage("a"));
  run(createPage("b"));
  const before = store.snapshot();
  const commands = [
    createPage("c"),
    savePage("a", 1, "A"),
    { type: "move-page", id: "a", expectedRevision: 2, parentId: null, beforeId: null },
  ] satisfies ContentCommand[];
  const prepared = store.prepareChanges(commands);
  // Three commands give two effects, because those for the same page are joined. The order goes
  // from home, a, b to home, a, b, c and, as the move puts a last, to home, b, c, a. So c ends up
  // before a, and a, which stood before b, has nothing after it. The revision of a goes from 1 to
  // 2 with the save and to 3 with the move.
  expect(prepared.effects).toMatchObject([
    { before: null, after: { id: "c" }, beforeNextId: null, afterNextId: "a" },
    { before: { title: "a" }, after: { title: "A", revision: 3 }, beforeNextId: "b", afterNextId: null },
  ]);
  expect(store.snapshot()).toEqual(before);
  expect(store.history("c")).toEqual([]);
  clock.now += 1_000;
  expect(store.prepareChanges(commands).digest).toBe(prepared.digest);

  const applied = store.applyChanges("proposal-1", prepared, "user");
  expect(applied.digest).toBe(prepared.digest);
  expect(JSON.parse(file("pages/a/page.json")).title).toBe("A");
  const after = store.snapshot();
  // The id makes a repeat harmless: the same run returns the first result and changes nothing,
  // while another digest under that id is a conflict.
  expect(store.applyChanges("proposal-1", prepared, "user")).toEqual(applied);
  expect(store.appliedChanges("proposal-1")).toEqual(applied);
  expect(store.snapshot()).toEqual(after);
  expect(() => store.applyChanges("proposal-1", { ...prepared, digest: "other" }, "user")).toThrow(
    code("conflict"),
  );
});

test("a run is refused whole when its pages changed, or when it isn't one of page changes", () => {
  const { store, run, refuses, file, editOutside } = createStore();
  run(createPage("a"));
  const prepared = store.prepareChanges([savePage("a", 1, "A")]);
  const move = store.prepareChanges([createPage("b")]);
  run(savePage("a", 1, "Meanwhile"));
  refuses("conflict", () => store.applyChanges("p", prepared, "user"));
  // The commands are exchanged but the digest is kept, so applying has to check that the two
  // belong together.
  refuses("conflict", () =>
    store.applyChanges("p", { ...move, commands: [createPage("b", { title: "B" })] }, "user"),
  );
  refuses("conflict", () => store.prepareChanges([createPage("b"), savePage("a", 1, "A")]));
  expect(store.appliedChanges("p")).toBeNull();
  refuses("invalid", () => store.prepareChanges([]));
  refuses("invalid", () => store.prepareChanges(Array(51).fill(createPage("b"))));
  refuses("invalid", () => store.prepareChanges([{ type: "refresh" }]));

  editOutside("pages/a/page.json", file("pages/home/page.json"));
  expect(() => store.prepareChanges([savePage("a", 2, "A")])).toThrow(code("conflict"));
  expect(run(createPage("b")).pages).toHaveLength(3);
});

test("a store that moved away is only read", () => {
  const { store, clock, run, path } = createStore("travel");
  run({ type: "widget", enabled: true, scenario: "normal" });
  const { revision } = store.snapshot();
  expect(() => store.archiveMigration(revision - 2, "hosted", "import-1")).toThrow(code("conflict"));
  clock.now += 30_000;
  // The status feed alone doesn't make the user's choice stale.
  expect(store.tick()).toBe(true);
  // This revision was read before the tick, which did change the store. It is still accepted,
  // unlike the older one above.
  store.archiveMigration(revision, "hosted", "import-1");
  expect(store.migrationArchive()).toEqual({ target: "hosted", receipt: "import-1", at: clock.now });

  clock.now += 30_000;
  expect(store.tick()).toBe(false);
  expect(() => run(createPage("a"))).toThrow(code("access-removed"));
  expect(() => store.ingest("offer", "offer.txt", Buffer.from(""), "asset", null)).toThrow(
    code("access-removed"),
  );
  expect(store.read("home").diskBody).toBe(readFileSync(path("pages/home/page.json"), "utf8"));
});
