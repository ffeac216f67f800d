/*
 * Builds stores as older versions left them, with their model file, tables, revisions and plain
 * files, and opens them with the present service. Opening is what upgrades them, so the tests
 * compare the snapshot, the files and the backups afterwards with what was put in. Notes that used
 * to be items have to come out as pages. Digests are computed from the same texts that go into the
 * files; otherwise the service would find damage or edits that the tests don't mean.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { sha256 } from "@main/util/digest";
import {
  CONTENT_MODEL,
  CONTENT_MODEL_V1,
  CONTENT_MODEL_V2,
  CONTENT_MODEL_V3,
  CONTENT_MODEL_V4,
  CONTENT_MODEL_V5,
  CONTENT_MODEL_V5_INTAKE,
  CONTENT_MODEL_V6,
} from "@shared/content/content-model";
import type { ContentReference } from "@shared/content/workspace-references";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { expect, test } from "vitest";

const HOME = { id: "home", revision: 2, title: "Start", body: "old text", blocks: ["brief", "bookings"] };
/**
 * The byte order mark at the start must survive the upgrade; a decoder that strips it would change
 * the text.
 */
const NOTE = "\uFEFF# Packing\n";
const PDF = "%PDF-1.7";
const TARGET: ContentReference = {
  authority: "workspace-content",
  workspaceId: "old-store",
  itemId: "home",
  targetKind: "page",
  blockId: "",
  revision: 0,
};

/**
 * The size is counted in bytes, not characters: the note has 11 characters but 13 bytes, since its
 * byte order mark takes three.
 */
const oldItem = (id: string, kind: string, type: string, path: string, text: string) => ({
  id,
  revision: 1,
  name: id,
  kind,
  type,
  subjectId: null,
  state: "placed",
  path,
  digest: sha256(text),
  size: Buffer.byteLength(text),
  updatedAt: 30,
  fileState: "ready",
});

/** The first stores had one page; later ones a list, whose pages gained fields with every version. */
function pagesOf(version: number) {
  if (version === 1) return { page: HOME, pageFileState: "ready" };
  const reference = { type: "reference", props: { ...TARGET, label: "Start", view: "inline" } };
  const document = [{ id: "b", type: "paragraph", props: {}, content: [reference], children: [] }];
  const child = { ...HOME, id: "child", revision: 1, parentId: "home", document, fileState: "ready" };
  return { pages: [{ ...HOME, parentId: null, document: null, fileState: "ready" }, child] };
}

function oldStore(version: number, model: object, notes = ["packing"]) {
  const folder = tempDir();
  const root = join(folder, "workspace-content");
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(root, path)), { recursive: true });
    writeFileSync(join(root, path), text);
  };
  const items = [
    ...notes.map((id) => oldItem(id, "document", "note", `documents/note/${id}/body.md`, NOTE)),
    oldItem("hotel", "asset", "confirmation", "assets/confirmation/hotel/1/hotel.pdf", PDF),
  ];
  const state = {
    initialized: true,
    contentWorkspaceId: "old-store",
    starter: "travel",
    revision: 9,
    ...pagesOf(version),
    items,
    bookings: [],
    widget: null,
  };
  write(".zol/model/content.json", `${JSON.stringify(model, null, 2)}\n`);
  write(
    ".zol/workspace.json",
    '{"contract":"oru-desktop-content/1","storage":".zol/state/workspace.sqlite"}',
  );
  mkdirSync(join(root, ".zol/state"));
  const db = new Sqlite(join(root, ".zol/state/workspace.sqlite"));
  db.exec(`
    CREATE TABLE state (id INTEGER PRIMARY KEY CHECK (id = 1), data TEXT NOT NULL);
    CREATE TABLE revisions (id TEXT NOT NULL, revision INTEGER NOT NULL, at INTEGER NOT NULL, source TEXT NOT NULL,
      digest TEXT NOT NULL, bytes BLOB NOT NULL, PRIMARY KEY (id, revision));
    PRAGMA user_version = ${version};`);
  // One transaction around all rows spares a sync to disk for every single one, which counts with
  // 250 notes.
  db.exec("BEGIN");
  db.prepare("INSERT INTO state VALUES (1, ?)").run(JSON.stringify(state));
  // Keeps a revision and writes the same text as the plain file. The second call for home
  // overwrites the first one's file, so the order matters: the file has to end up as the newest
  // revision.
  const retain = (id: string, revision: number, at: number, path: string, text: string) => {
    db.prepare("INSERT INTO revisions VALUES (?, ?, ?, 'user', ?, ?)").run(
      id,
      revision,
      at,
      sha256(text),
      Buffer.from(text),
    );
    write(path, text);
  };
  retain("home", 1, 10, "pages/home/page.json", "first");
  retain("home", 2, 20, "pages/home/page.json", "second");
  if (version > 1) retain("child", 1, 15, "pages/child/page.json", "child");
  for (const id of notes) retain(id, 1, 25, `documents/note/${id}/body.md`, NOTE);
  retain("hotel", 1, 26, "assets/confirmation/hotel/1/hotel.pdf", PDF);
  db.exec("COMMIT");
  db.close();
  const userVersion = () =>
    new Sqlite(join(root, ".zol/state/workspace.sqlite")).pragma("user_version", { simple: true });
  return { folder, root, userVersion, backups: () => readdirSync(join(root, ".zol/backups")) };
}

const open = (folder: string) => new WorkspaceContentService("w", folder);

// Version 5 comes twice because two different models carry that number, so the number alone
// doesn't tell which model a store has.
test.each([
  [1, CONTENT_MODEL_V1],
  [2, CONTENT_MODEL_V2],
  [3, CONTENT_MODEL_V3],
  [4, CONTENT_MODEL_V4],
  [5, CONTENT_MODEL_V5],
  [5, CONTENT_MODEL_V5_INTAKE],
  [6, CONTENT_MODEL_V6],
])("a store of version %i opens with all it had", (version, model) => {
  const { folder, root, userVersion, backups } = oldStore(version, model);
  const store = open(folder);
  const { page, pages, items, revision } = store.snapshot();
  // An upgrade isn't a change of the user's, so the revision stays where it was.
  expect(revision).toBe(9);
  expect(page).toMatchObject({ ...HOME, parentId: null, format: "page-json", createdAt: 10, updatedAt: 20 });
  // The note follows the old pages. Its creation time, 25, comes from its first revision and its
  // last change, 30, from the old item. The hotel below, which stays an item, gets 30 as its
  // creation time although its revision is from 26.
  expect(pages.at(-1)).toMatchObject({
    id: "packing",
    title: "packing",
    body: NOTE,
    format: "markdown",
    source: { kind: "workspace-note", id: "packing" },
    createdAt: 25,
    updatedAt: 30,
  });
  expect(items).toMatchObject([{ id: "hotel", category: "confirmation", trashed: false, createdAt: 30 }]);
  // The one reference sits in the document of the child page, which a store of version 1 doesn't
  // have.
  expect(store.referencesTo(TARGET)).toHaveLength(version === 1 ? 0 : 1);
  expect(["home", "packing", "hotel"].map((id) => store.history(id)[0]?.format)).toEqual([
    "page-json",
    "markdown",
    "file",
  ]);
  // Every plain file is still where it was, with the bytes that the store expects.
  expect(store.tick()).toBe(false);

  // A store of version 6 keeps its number, but its model file is an older one, so it too is backed
  // up and gets the present model.
  expect(userVersion()).toBe(6);
  expect(readFileSync(join(root, ".zol/model/content.json"), "utf8")).toBe(
    `${JSON.stringify(CONTENT_MODEL, null, 2)}\n`,
  );
  const [copy = "", modelCopy = ""] = backups();
  expect(modelCopy).toBe(`${copy}.model.json`);
  expect(JSON.parse(readFileSync(join(root, ".zol/backups", modelCopy), "utf8"))).toEqual(model);
  expect(new Sqlite(join(root, ".zol/backups", copy)).pragma("user_version", { simple: true })).toBe(version);
  // The second opening finds nothing left to upgrade: it gives the same state and adds no backup
  // to the database copy and its model.
  expect(open(folder).snapshot()).toEqual(store.snapshot());
  expect(backups()).toHaveLength(2);
});

test("a store opens however its tables were written down", () => {
  const { folder, root } = oldStore(5, CONTENT_MODEL_V5);
  const db = new Sqlite(join(root, ".zol/state/workspace.sqlite"));
  // The same tables in lower case, with other quotes and spacing, and with an index of somebody's
  // own. An upgrade that compared or edited the text of the definitions would stumble over them,
  // while their columns and keys are unchanged.
  db.exec(`
    alter table state rename to old;
    create table "state"("id" integer primary key check("id"=1),"data" text not null);
    insert into state select * from old;
    drop table old;
    create index [by_time] on\n\`revisions\`(\`id\`,\`at\`);`);
  db.close();
  expect(open(folder).snapshot().pages).toHaveLength(3);
});

test("an upgrade that fails changes nothing", () => {
  const { folder, root, userVersion, backups } = oldStore(5, CONTENT_MODEL_V5);
  const db = new Sqlite(join(root, ".zol/state/workspace.sqlite"));
  // Replaces the bytes but not the digest beside them, so the revision no longer matches itself.
  // Putting the old bytes back is therefore enough to mend it.
  const damage = db.prepare("UPDATE revisions SET bytes = ? WHERE id = 'packing'");
  damage.run(Buffer.from("damaged"));
  for (let look = 0; look < 3; look++) {
    expect(() => open(folder)).toThrow(expect.objectContaining({ code: "storage" }));
  }
  // Else every look at the store would add a copy of it.
  expect(backups()).toEqual([]);
  expect(userVersion()).toBe(5);
  expect(readFileSync(join(root, ".zol/model/content.json"), "utf8")).toContain('"pageSchemaVersion": 5');
  damage.run(Buffer.from(NOTE));
  expect(open(folder).snapshot().pages).toHaveLength(3);
});

test("more notes than a store takes pages are all there as pages, and only new ones are refused", () => {
  const notes = Array.from({ length: 250 }, (_, index) => `note-${index}`);
  const store = open(oldStore(5, CONTENT_MODEL_V5, notes).folder);
  // The 250 notes join home and child, which makes 252.
  expect(store.snapshot().pages).toHaveLength(252);
  const text = { title: "Packing", body: "Less", document: null };
  // Being over the limit must not lock the pages that are there: the last note can still be saved,
  // while a page more is refused.
  store.command({ type: "save-page", id: "note-249", expectedRevision: 1, blocks: [], ...text });
  expect(() => store.command({ type: "create-page", id: "new", parentId: null, ...text })).toThrow("limit");
  expect(open(dirname(store.root)).snapshot().pages.at(-1)).toMatchObject({ id: "note-249", body: "Less" });
});
