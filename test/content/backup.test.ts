import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { writeReceipt } from "@main/content/store/receipts";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { sha256 } from "@main/util/digest";
import {
  CONTENT_MODEL,
  CONTENT_MODEL_V1,
  CONTENT_MODEL_V3,
  CONTENT_MODEL_V5,
} from "@shared/content/content-model";
import type { SavedZolView } from "@shared/content/saved-views";
import type { ZolReference } from "@shared/content/workspace-references";
import { createPage, createStore } from "@test/support/content-store";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const PDF = Buffer.from("%PDF-1.7 a confirmation");
const trip: ZolReference = {
  authority: "zol",
  authorityId: "a",
  workspaceId: "r",
  entity: "trip",
  recordId: "t1",
};

const view = (revision: number): SavedZolView => ({
  id: "view",
  revision,
  title: "All trips",
  authorityId: "a",
  workspaceId: "r",
  modelDigest: "m",
  queryId: "trip:all",
  context: null,
  filters: {},
  sort: { field: "id", direction: "asc" },
  columns: [],
  layout: "table",
});

/** A store in another folder, with nothing in it. */
const emptyStore = () => new WorkspaceContentService("other", tempDir());

function restored(backup: string) {
  const store = emptyStore();
  store.restore(backup);
  return store;
}

/** What must be the same after a restore. */
function contentOf(store: WorkspaceContentService) {
  const { workspaceId, root, revision, widget, ...content } = store.snapshot();
  const ids = [...content.pages, ...content.items].map(({ id }) => id);
  return { content, history: ids.map((id) => store.history(id)), reads: ids.map((id) => store.read(id)) };
}

/** A store in which most kinds of content were changed more than once. */
function busyStore() {
  const { store, run, page, path, file, editOutside } = createStore("travel");
  run(createPage("trip", { recordBinding: trip, tags: ["one"], isTemplate: true, layout: "document" }));
  run(createPage("child", { parentId: "trip", body: "Half a character: \ud83d" }));
  run({ type: "save-view", expectedRevision: 0, view: view(1) });
  run({ type: "save-view", expectedRevision: 1, view: view(2) });
  run({ type: "set-page-views", id: "trip", expectedRevision: 1, views: [{ id: "view" }] });
  run({
    type: "trash-page",
    id: "trip",
    expectedPages: [
      { id: "trip", revision: 2 },
      { id: "child", revision: 1 },
    ],
  });
  run({ type: "widget", enabled: true, scenario: "normal" });
  store.pinRecord({ reference: trip, title: "Rome" }, true);
  const { bookings } = run({
    type: "save-booking",
    id: null,
    expectedRevision: 0,
    name: "Hotel",
    date: "2026-02-28",
    status: "planned",
  });
  store.ingest("pdf", "../odd name?.pdf", PDF, "asset", bookings[0]!.id);
  store.ingest("inbox", "note.txt", Buffer.from("text"), "asset", null);
  const item = store.snapshot().items[1]!;
  run({ type: "place", id: item.id, expectedRevision: 1, subjectId: "home" });
  run({ type: "rename-file", id: item.id, expectedRevision: 2, name: "Renamed" });
  return { store, run, page, path, file, editOutside };
}

test("a backup makes the same store again, with its history and finished operations", () => {
  const { store } = busyStore();
  const copy = restored(store.backup());
  expect(contentOf(copy)).toEqual(contentOf(store));
  const { revision, widget, workspaceId } = copy.snapshot();
  expect([revision, widget?.enabled, widget?.nextAt, workspaceId]).toEqual([
    store.snapshot().revision + 1,
    false,
    null,
    "other",
  ]);
  // The request that made the file, sent again after the restore.
  copy.ingest("inbox", "note.txt", Buffer.from("text"), "asset", null);
  expect(copy.snapshot().items).toHaveLength(2);
  expect(contentOf(restored(copy.backup()))).toEqual(contentOf(store));
  expect(() => copy.restore(store.backup())).toThrow("conflict");
});

test("takes back what an editor made of a page's file", () => {
  const { store, run, page, file, editOutside } = createStore();
  run(createPage("parent"));
  run(createPage("child", { parentId: "parent", layout: "collection" }));
  const { parentId, layout, trashRootId, ...kept } = JSON.parse(file("pages/child/page.json"));
  const text = JSON.stringify({ ...kept, title: "Edited" });
  editOutside("pages/child/page.json", text);
  run({ type: "reconcile", id: "child", expectedRevision: 1, action: "use-file", diskDigest: sha256(text) });
  expect(page("child")).toMatchObject({ title: "Edited", parentId: "parent", layout: "collection" });
  expect(contentOf(restored(store.backup()))).toEqual(contentOf(store));
});

test("a store with large pages and many finished operations restores from its own backup", () => {
  const { store, run } = createStore();
  const cell = [{ type: "text" as const, text: "x", styles: {} }];
  const rows = Array.from({ length: 200 }, () => ({ cells: Array.from({ length: 20 }, () => cell) }));
  const table = (id: string) => ({
    id,
    type: "table" as const,
    props: {},
    content: { type: "tableContent" as const, columnWidths: [], rows },
    children: [],
  });
  // Under a megabyte as it is sent, and more than two as it is written.
  run(createPage("p".repeat(90), { document: [table("a"), table("b")] }));
  // Every filed document leaves two receipts, and a store may hold a thousand.
  for (let index = 0; index < 2_000; index++) {
    writeReceipt(store, `${"o".repeat(96)}${index}-file`, sha256(""), "home");
  }
  const copy = restored(store.backup());
  expect(contentOf(copy).content).toEqual(contentOf(store).content);
});

const saved = (id: string, text: string, revision = 1) => ({
  id,
  revision,
  at: 5,
  source: "user",
  digest: sha256(text),
  bytes: Buffer.from(text).toString("base64"),
});

/** As the first version wrote it: one page, and notes among the files. */
function firstBackup() {
  const page = { id: "home", revision: 1, title: "Home", body: "Hello", blocks: ["brief", "documents"] };
  const text = "# A note\n";
  const note = {
    id: "n1",
    revision: 1,
    name: "Note",
    kind: "document",
    type: "note",
    subjectId: null,
    state: "placed",
    path: "documents/note/n1/body.md",
    digest: sha256(text),
    size: text.length,
    updatedAt: 7,
    fileState: "ready",
  };
  const { title, body, blocks } = page;
  return {
    format: "oru-desktop-content-backup/1",
    model: CONTENT_MODEL_V1,
    state: {
      workspaceId: "w",
      contentWorkspaceId: "old-store",
      root: "/old",
      initialized: true,
      starter: "blank",
      revision: 9,
      page,
      items: [note],
      bookings: [],
      widget: null,
      pageFileState: "ready",
    },
    revisions: [saved("home", JSON.stringify({ title, body, blocks })), saved("n1", text)],
    receipts: [],
  };
}

test.each([
  [1, CONTENT_MODEL_V1],
  [2, CONTENT_MODEL_V3],
  [3, CONTENT_MODEL_V3],
  [4, CONTENT_MODEL_V5],
  [5, CONTENT_MODEL],
])("restores a backup of format %i, whose notes become pages", (version, model) => {
  const backup = firstBackup();
  const named = version > 2 ? [{ format: "page-json" }, { format: "markdown" }] : [];
  const revisions = backup.revisions.map((entry, index) => ({ ...entry, ...named[index] }));
  const format = `oru-desktop-content-backup/${version}`;
  const store = restored(JSON.stringify({ ...backup, format, model, revisions }));
  const { pages, items, contentWorkspaceId, revision } = store.snapshot();
  expect([contentWorkspaceId, revision, items]).toEqual(["old-store", 10, []]);
  expect(pages).toMatchObject([
    { id: "home", title: "Home", body: "Hello", fileState: "ready" },
    { id: "n1", title: "Note", body: "# A note\n", format: "markdown", createdAt: 7, fileState: "ready" },
  ]);
  expect(readFileSync(join(store.root, "documents/note/n1/body.md"), "utf8")).toBe("# A note\n");
});

test("from the third format on, every revision says what it holds", () => {
  const backup = { ...firstBackup(), format: "oru-desktop-content-backup/4", model: CONTENT_MODEL_V3 };
  expect(() => restored(JSON.stringify(backup))).toThrow("invalid");
});

test("takes over nothing but what belongs to a store", () => {
  const { store } = createStore();
  const backup = JSON.parse(store.backup());
  backup.state.hosted = { origin: "https://example.com" };
  expect(restored(JSON.stringify(backup)).snapshot()).not.toHaveProperty("hosted");
});

test.each([
  ["an unknown format", "invalid", ["format"], "oru-desktop-content-backup/7"],
  ["a foreign model", "invalid", ["model", "extra"], 1],
  ["a missing model", "invalid", ["model"], null],
  ["a loose form of bytes", "invalid", ["revisions", 0, "bytes"], "QUI=\n"],
  ["other bytes than named", "invalid", ["revisions", 0, "bytes"], "QUI="],
  ["a revision that is still to come", "invalid", ["revisions", 0, "revision"], 99],
  ["a view without its past", "invalid", ["state", "savedViews", 0, "revision"], 3],
  ["a page of another text", "invalid", ["state", "pages", 0, "body"], "Other"],
  ["a page that is none", "invalid", ["state", "pages", 0], null],
  ["a receipt of nothing", "invalid", ["receipts", 0, "item"], "nobody"],
  ["a path out of the store", "path", ["state", "items", 1, "path"], "../../x"],
])("refuses %s and writes nothing", (_fault, code, place, value) => {
  const backup = JSON.parse(busyStore().store.backup());
  const owner = place.slice(0, -1).reduce((part, key) => part[key], backup);
  owner[place.at(-1)!] = value;
  const store = emptyStore();
  expect(() => store.restore(JSON.stringify(backup))).toThrow(expect.objectContaining({ code }));
  expect(existsSync(store.root)).toBe(false);
});

test("a restore that fails while it writes can be repeated, and overwrites only the home page", () => {
  const { store, run, path } = createStore();
  run(createPage("a"));
  run(createPage("b"));
  const backup = store.backup();

  const target = emptyStore();
  const at = (relative: string) => join(target.root, relative);
  for (const relative of [".zol/workspace.json", ".zol/model/content.json"]) {
    mkdirSync(dirname(at(relative)), { recursive: true });
    writeFileSync(at(relative), readFileSync(path(relative)));
  }
  mkdirSync(at("pages"));
  // No folder can be made here, as on a full disk.
  writeFileSync(at("pages/b"), "");
  expect(() => target.restore(backup)).toThrow();
  expect(target.snapshot()).toMatchObject({ initialized: false, pages: [] });
  expect(() => readFileSync(at("pages/a/page.json"))).toThrow("ENOENT");

  rmSync(at("pages/b"));
  for (const id of ["home", "a"]) {
    mkdirSync(at(`pages/${id}`), { recursive: true });
    writeFileSync(at(`pages/${id}/page.json`), "mine");
  }
  target.restore(backup);
  expect(target.snapshot().pages.map(({ id, fileState }) => [id, fileState])).toEqual([
    ["home", "ready"],
    ["a", "conflict"],
    ["b", "ready"],
  ]);
  expect(readFileSync(at("pages/a/page.json"), "utf8")).toBe("mine");
});
