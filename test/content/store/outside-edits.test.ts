/*
 * Changes the plain files of a page store from outside and checks what the store makes of them. An
 * edited file puts its page in the state conflict and a removed one in missing, while the saved
 * page stays as it was until a reconcile command takes the file or puts the saved page back. Such
 * a command carries the page revision and the digest of the file it was decided on, so the tests
 * edit first and settle after. tick looks at the files and tells whether that look found anything
 * new.
 */
import { readFileSync, rmSync, statSync, truncateSync } from "node:fs";
import { dirname } from "node:path";
import { publishPage } from "@main/content/store/page-files";
import { writeStoreFile } from "@main/content/store/store-files";
import { transaction } from "@main/content/store/transaction";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { sha256 } from "@main/util/digest";
import type { ContentCommand } from "@shared/content/content-command";
import { contentPage } from "@test/support/content";
import { createPage, createStore } from "@test/support/content-store";
import { expect, test } from "vitest";

const HOME = "pages/home/page.json";

/**
 * settle digests the file as it lies on disk at the moment of the call, so its command fits the
 * disk by itself and a test can get just the revision wrong. It needs the file to exist: reading
 * an absent one throws before any command is run.
 */
function createEditedStore() {
  const store = createStore();
  const { run, path } = store;
  const digestOf = (file: string) => sha256(readFileSync(path(file)));
  return {
    ...store,
    // pluck reduces each row to its first column, so this gives a flat list of kinds, or undefined
    // when db is not set.
    events: () => store.store.db?.prepare("SELECT kind FROM events").pluck().all(),
    settle: (action: "use-file" | "restore-saved", file: string, id = "home", expectedRevision = 1) =>
      run({ type: "reconcile", id, expectedRevision, action, diskDigest: file && digestOf(file) }),
  };
}

/**
 * The changes are spread last and win; the other fields stay as they were saved, so a refusal can
 * be put down to what a test named.
 */
const rewritten = (text: string, changes: object) => JSON.stringify({ ...JSON.parse(text), ...changes });

test("a steady store is only looked at", () => {
  const { store, events, path } = createEditedStore();
  store.ingest("offer", "offer.txt", Buffer.from("offer"), "asset", null);
  expect(store.tick()).toBe(false);
  // The times of the database and of its write-ahead log. SQLite puts a commit in the -wal file
  // first, so the main file's time alone could miss a write.
  const written = () =>
    ["", "-wal"].map((end) => statSync(path(`.zol/state/workspace.sqlite${end}`)).mtimeMs);
  const before = [events(), written()];
  for (let look = 0; look < 3; look++) expect(store.tick()).toBe(false);
  expect([events(), written()]).toEqual(before);
});

test("what a look found outlasts a refused change, and is written with the next one", () => {
  const { store, run, editOutside, page } = createEditedStore();
  // A second service on the same folder. Its snapshot shows what has been stored, as opposed to
  // what the first service has merely found out.
  const another = new WorkspaceContentService("w", dirname(store.root));
  editOutside(HOME, "mine");
  // No page has the id gone, so the command is refused. The edit of the home file must still be
  // known afterwards.
  expect(() => run(createPage("a", { parentId: "gone" }))).toThrow("invalid");
  store.prepareChanges([createPage("a")]);
  expect(page("home").fileState).toBe("conflict");
  // Preparing stores nothing: the first service already reports the conflict while the second
  // still reads ready. The run that follows carries the finding along with page a.
  expect(another.snapshot().pageFileState).toBe("ready");
  run(createPage("a"));
  expect(another.snapshot().pageFileState).toBe("conflict");
});

test("an edit is noticed, and gone when it is taken back", () => {
  const { store, file, editOutside, page, events } = createEditedStore();
  const saved = file(HOME);
  editOutside(HOME, rewritten(saved, { title: "Mine" }));
  expect(store.tick()).toBe(true);
  // The same edit found again is no news: tick answers true for a change of state, not for a
  // state.
  expect(store.tick()).toBe(false);
  expect(page("home")).toMatchObject({ title: "Workspace", fileState: "conflict" });
  editOutside(HOME, saved);
  expect(store.tick()).toBe(true);
  expect(page("home").fileState).toBe("ready");
  // Neither noticing the edit nor seeing it taken back is a change of content, so no event is
  // added for them.
  expect(events()).toEqual(["initialize"]);
});

test("the user takes the file as it is, or the saved page back", () => {
  const { store, file, editOutside, page, settle, refuses } = createEditedStore();
  const mine = rewritten(file(HOME), {
    title: " Mine ",
    body: "by hand",
    layout: "document",
    tags: ["ignored"],
  });
  editOutside(HOME, mine);
  settle("use-file", HOME);
  expect(page("home")).toMatchObject({
    title: " Mine ",
    body: "by hand",
    layout: "document",
    tags: [],
    revision: 2,
    fileState: "ready",
  });
  // The digest is that of the user's own bytes, not of the page written out afresh. The two differ
  // here, since mine still lists a tag that the page did not take.
  expect(store.history("home")[0]).toMatchObject({ revision: 2, source: "external", digest: sha256(mine) });
  expect(file(HOME)).toBe(mine);

  editOutside(HOME, "no page");
  // Text that is no page is refused although revision and digest fit. In the next call the digest
  // fits too, but the revision is left at 1 while the page is at 2.
  refuses("invalid", () => settle("use-file", HOME, "home", 2));
  refuses("conflict", () => settle("restore-saved", HOME));
  settle("restore-saved", HOME, "home", 2);
  // The saved page is by now the one taken over at revision 2, so what comes back is mine and not
  // the first text of the store. Restoring does not raise the revision.
  expect(file(HOME)).toBe(mine);
  expect(page("home")).toMatchObject({ revision: 2, fileState: "ready" });
});

test("a removed file comes back as it was saved", () => {
  const { store, run, path, file, page } = createEditedStore();
  const saved = file(HOME);
  rmSync(path(HOME));
  store.tick();
  expect(page("home").fileState).toBe("missing");
  // A null digest says that there was no file when the user decided. The first run brings the file
  // back, so the very same command no longer fits the disk the second time.
  const restore: ContentCommand = {
    type: "reconcile",
    id: "home",
    expectedRevision: 1,
    action: "restore-saved",
    diskDigest: null,
  };
  run(restore);
  expect(file(HOME)).toBe(saved);
  expect(page("home")).toMatchObject({ revision: 1, fileState: "ready" });
  // The file that the user decided about is no longer there.
  expect(() => run(restore)).toThrow(expect.objectContaining({ code: "conflict" }));
});

// Each row is merged into the otherwise valid file of page a, so its one change is what the
// refusal is for.
test.each([
  ["another place", { parentId: "home" }],
  ["another id", { id: "b" }],
  ["the trash", { trashRootId: "a" }],
  ["a record", { recordBinding: { authority: "zol" } }],
  ["a view", { queryViews: [{ id: "v" }] }],
  ["no title", { title: " " }],
  ["a block of travel stores", { blocks: ["bookings"] }],
])("an edited file can't give its page %s", (_, changes) => {
  const { run, file, editOutside, settle, refuses } = createEditedStore();
  run(createPage("a"));
  editOutside("pages/a/page.json", rewritten(file("pages/a/page.json"), changes));
  refuses("invalid", () => settle("use-file", "pages/a/page.json", "a"));
});

test("a file that leaves out what it can't change is taken", () => {
  const { run, editOutside, settle, page } = createEditedStore();
  run(createPage("a", { parentId: "home", layout: "collection" }));
  // Leaving a field out is not the same as changing it: the file has no parentId and no layout,
  // and the page keeps home and collection.
  editOutside("pages/a/page.json", JSON.stringify({ title: "Short", body: "", blocks: [] }));
  settle("use-file", "pages/a/page.json", "a");
  expect(page("a")).toMatchObject({ title: "Short", parentId: "home", layout: "collection", document: null });
});

test("a Markdown page is its file, byte for byte", () => {
  const { store, editOutside, settle, page, refuses } = createEditedStore();
  const note = "documents/note/note/body.md";
  // The page is added by a bare transaction, so the test writes its file itself before it can edit
  // it.
  transaction(store, "fill", ({ pages }) => void pages.push(contentPage("note", { format: "markdown" })));
  writeStoreFile(store, note, "");
  // The byte order mark has to reach the body. If it were dropped on reading, page and file would
  // no longer be equal.
  editOutside(note, "\uFEFFfrom another editor");
  settle("use-file", note, "note");
  expect(page("note")).toMatchObject({
    body: "\uFEFFfrom another editor",
    format: "markdown",
    fileState: "ready",
  });
  editOutside(note, "x".repeat(100_001));
  refuses("invalid", () => settle("use-file", note, "note", 2));
});

test("a file item is only ever put back", () => {
  const { store, file, editOutside, settle } = createEditedStore();
  store.ingest("offer", "offer.txt", Buffer.from("offer"), "asset", null);
  const [item] = store.snapshot().items;
  if (!item) throw new Error("no file");
  editOutside(item.path, "forged");
  // The digest and the revision fit, so it is the action itself that is refused for an item.
  expect(() => settle("use-file", item.path, item.id)).toThrow(expect.objectContaining({ code: "invalid" }));
  settle("restore-saved", item.path, item.id);
  expect(file(item.path)).toBe("offer");
});

test("a file that is too large blocks the store until it is gone", () => {
  const { run, path } = createEditedStore();
  // truncateSync also lengthens a file, filling it with zero bytes, which makes this one byte more
  // than 20 MiB.
  truncateSync(path(HOME), 20 * 1024 * 1024 + 1);
  expect(() => run(createPage("a"))).toThrow(expect.objectContaining({ code: "limit" }));
  rmSync(path(HOME));
  expect(run(createPage("a")).pages).toHaveLength(2);
});

test("a file is replaced only while it is the one that was expected", () => {
  const { store, page, file, editOutside, path } = createEditedStore();
  const saved = file(HOME);
  editOutside(HOME, "mine");
  // The last argument is the digest that the file must have at this moment, and null expects no
  // file. A file that does not fit is left alone and the answer is false.
  expect(writeStoreFile(store, HOME, "new", null)).toBe(false);
  expect(writeStoreFile(store, HOME, "new", sha256(saved))).toBe(false);
  // Between the commit of a change and its plain file.
  publishPage(store, page("home"), { ...page("home"), revision: 2 });
  expect(file(HOME)).toBe("mine");
  expect(writeStoreFile(store, HOME, "new", sha256("mine"))).toBe(true);
  rmSync(path(HOME));
  // An absent file does not meet an expected digest either, so a file deleted in the meantime is
  // not brought back.
  expect(writeStoreFile(store, HOME, "new", sha256("new"))).toBe(false);
  expect(() => writeStoreFile(store, "../outside", "new")).toThrow(expect.objectContaining({ code: "path" }));
});
