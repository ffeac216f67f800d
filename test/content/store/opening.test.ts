/*
 * Covers what a store does when it is opened or looked at in an unusual condition: cut short,
 * damaged, linked elsewhere, locked, closed or written by another version. The tests bring a
 * folder into that condition by hand and then start a service on it, often a second one beside the
 * first, which stands for the next start of the host. Refusals are told apart by their code, such
 * as path, model or storage. Many tests then undo the harm and expect the store to go on, so a
 * refusal must not spoil anything itself.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import {
  cpSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { pageBytes } from "@main/content/store/page-files";
import { retain } from "@main/content/store/revisions";
import { transaction } from "@main/content/store/transaction";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { createPage, createStore } from "@test/support/content-store";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { describe, expect, onTestFinished, test } from "vitest";

const DATABASE = ".zol/state/workspace.sqlite";
const code = (code: string) => expect.objectContaining({ code });

/** A folder with the files of a store, and another program's view of them. */
function folderWith(files: Record<string, string>) {
  const folder = tempDir();
  for (const [name, content] of Object.entries(files)) {
    const path = join(folder, "workspace-content", name);
    mkdirSync(dirname(path), { recursive: true });
    // A name that ends in a slash stands for an empty folder, and its content is ignored; "./" is
    // the store's own folder with nothing in it.
    if (!name.endsWith("/")) writeFileSync(path, content);
    else mkdirSync(path, { recursive: true });
  }
  return folder;
}

const start = (folder: string) => new WorkspaceContentService("w", folder);

describe("the first start", () => {
  // The marker and the model are taken from a finished store, so the folders below hold the very
  // bytes that a start cut short would have left.
  const { path } = createStore();
  const marker = readFileSync(path(".zol/workspace.json"), "utf8");
  const model = readFileSync(path(".zol/model/content.json"), "utf8");
  const temporary = ".zol/workspace.json.00000000-0000-4000-8000-000000000000.tmp";

  test.each([
    ["before anything was in its folder", { "./": "" }],
    ["before its marker", { ".zol/state/": "" }],
    ["while it wrote the marker", { ".zol/state/": "", [temporary]: marker.slice(0, 9) }],
    ["before its model file", { ".zol/state/": "", ".zol/workspace.json": marker }],
    [
      "before its database",
      { ".zol/state/": "", ".zol/workspace.json": marker, ".zol/model/content.json": model },
    ],
    [
      "before its tables",
      { [DATABASE]: "", ".zol/workspace.json": marker, ".zol/model/content.json": model },
    ],
  ])("is gone on with when it was cut short %s", (_, files: Record<string, string>) => {
    const folder = folderWith(files);
    // Revision 1 shows that the start was completed as a first one. The second service then has to
    // find the result on disk.
    expect(start(folder).command({ type: "initialize", starter: "blank" })).toMatchObject({ revision: 1 });
    expect(start(folder).snapshot().pages).toMatchObject([{ id: "home", fileState: "ready" }]);
  });

  test.each<Record<string, string>>([
    { "letter.txt": "mine" },
    { ".zol/": "", "letter.txt": "mine" },
    { ".zol/letter.txt": "mine" },
  ])("takes over no folder of somebody else: %o", (files) => {
    const folder = folderWith(files);
    // The listing is compared as well as the error, since a refusal that came after creating
    // folders would leave traces in somebody else's folder.
    const before = readdirSync(folder, { recursive: true });
    expect(() => start(folder).command({ type: "initialize", starter: "blank" })).toThrow(code("path"));
    expect(readdirSync(folder, { recursive: true })).toEqual(before);
  });

  test("makes a travel workspace when that is asked for", () => {
    const { store, file } = createStore("travel");
    const { pages, page } = store.snapshot();
    expect(page?.title).toBe("Travel");
    for (const { id } of pages) expect(JSON.parse(file(`pages/${id}/page.json`))).toMatchObject({ id });
  });
});

test("a store that isn't of this version is left alone, and opens once it is put right", () => {
  const { store, path, run } = createStore();
  run(createPage("a"));
  const folder = dirname(store.root);
  for (const name of [".zol/model/content.json", ".zol/workspace.json"]) {
    const original = readFileSync(path(name), "utf8");
    writeFileSync(path(name), original.replace("oru-desktop-content/1", "oru-desktop-content/2"));
    // The open service refuses too, so it looks at these files again with its calls and doesn't
    // rely on what it saw when it was opened.
    expect(() => store.snapshot()).toThrow(code("model"));
    expect(() => run(createPage("b"))).toThrow(code("model"));
    expect(() => start(folder)).toThrow(code("model"));
    writeFileSync(path(name), original);
  }
  // A number above the present 6 means a newer store. It must not be treated as one to upgrade,
  // hence no backup folder either.
  store.db?.pragma("user_version = 7");
  expect(() => start(folder)).toThrow(code("model"));
  expect(existsSync(path(".zol/backups"))).toBe(false);
  store.db?.pragma("user_version = 6");
  expect(start(folder).snapshot()).toEqual(store.snapshot());
});

test("a damaged state or revision is never served", () => {
  const { store } = createStore();
  store.db?.exec("UPDATE revisions SET bytes = x'00'");
  expect(() => store.read("home")).toThrow(code("storage"));
  // The state is still valid JSON after this, so parsing alone wouldn't notice the damage; the
  // broken JSON further down is the simpler case.
  store.db?.exec(`UPDATE state SET data = replace(data, '"id":"home"', '"id":"house"')`);
  expect(() => store.snapshot()).toThrow(code("storage"));
  store.db?.exec("UPDATE state SET data = '{'");
  expect(() => store.snapshot()).toThrow(code("storage"));
});

describe("links", () => {
  // The returned path doesn't exist yet, so that a copy, link or rename can create it.
  const elsewhere = () => join(tempDir(), "moved");

  test.each([
    ["a page's file", "pages/home/page.json"],
    ["a page's folder", "pages/home"],
    ["the folder of all pages", "pages"],
    ["the model", ".zol/model/content.json"],
    ["the write-ahead log", `${DATABASE}-wal`],
  ])("lead nowhere: %s", (_, name) => {
    const { store, path, run } = createStore();
    const target = elsewhere();
    // The link will lead to a full copy. The refusal is then due to the link itself and not to
    // content that can't be found.
    cpSync(path(name), target, { recursive: true });
    rmSync(path(name), { recursive: true });
    symlinkSync(target, path(name));
    expect(() => run(createPage("a"))).toThrow(code("path"));
    expect(() => store.tick()).toThrow(code("path"));
  });

  test("are refused in every form, and the store goes on without them", () => {
    const { store, path, run } = createStore();
    const page = path("pages/home/page.json");
    // A hard link is an ordinary file to whoever looks for symbolic links; what gives it away is
    // its number of names.
    linkSync(page, elsewhere());
    expect(() => store.tick()).toThrow(code("path"));
    renameSync(page, elsewhere());
    // A link that leads nowhere looks like an absent file to a check that follows links. It must
    // be refused all the same, whereas the page counts as missing once the link is gone.
    symlinkSync("/nowhere", page);
    expect(() => store.tick()).toThrow(code("path"));
    rmSync(page);
    expect(run(createPage("a")).pageFileState).toBe("missing");
  });
});

test("a change waits for another process, gives up in the end, and sees what the other one did", async () => {
  const { store, run } = createStore();
  const other = start(dirname(store.root));
  other.command(createPage("theirs"));
  expect(run(createPage("ours")).pages.map(({ id }) => id)).toEqual(["home", "theirs", "ours"]);

  const before = store.snapshot();
  // The child takes the write lock without writing anything and stays alive by reading its input.
  // It gets the full path of the database package, as a program given on the command line has no
  // folder of its own to look it up from. Its one line of output tells that the lock is held.
  const program = `
    const db = require(${JSON.stringify(createRequire(import.meta.url).resolve("better-sqlite3"))})(process.argv[1]);
    db.exec("BEGIN IMMEDIATE");
    console.log("locked");
    process.stdin.resume();`;
  const holder = spawn(process.execPath, ["-e", program, join(store.root, DATABASE)]);
  onTestFinished(() => void holder.kill());
  await once(holder.stdout, "data");
  expect(() => run(createPage("late"))).toThrow(expect.objectContaining({ code: "SQLITE_BUSY" }));
  expect(store.snapshot()).toEqual(before);
  holder.kill();
  await once(holder, "close");
  expect(run(createPage("late")).revision).toBe(before.revision + 1);
});

test("a change that somebody reading kept in the log is in the database file after the next look", () => {
  const { store, path, run } = createStore();
  const reader = new Sqlite(path(DATABASE), { readonly: true });
  // BEGIN alone takes no snapshot in SQLite; the SELECT does. As long as it is held, the log can't
  // be emptied, so the change below stays in it until the reader has closed and a tick comes by.
  reader.exec("BEGIN; SELECT * FROM state");
  run(createPage("a"));
  reader.close();
  store.tick();
  expect(statSync(path(`${DATABASE}-wal`)).size).toBe(0);
});

test("a closed store is empty and stays closed", () => {
  const { store } = createStore();
  store.close();
  // Reading a closed store gives an empty state instead of an error, but a command must not open
  // it again.
  expect(store.snapshot()).toMatchObject({ initialized: false, pages: [] });
  expect(store.tick()).toBe(false);
  expect(() => store.command({ type: "initialize", starter: "blank" })).toThrow(code("storage"));
});

test("a page whose file a killed host did not come to gets it with the next start, unless somebody was there", () => {
  const folder = tempDir();
  start(folder).command({ type: "initialize", starter: "blank" });
  const path = join(folder, "workspace-content/pages/home/page.json");
  const saved = readFileSync(path, "utf8");
  /** Everything up to the commit. The times of files lag a little behind the clock, hence the distance. */
  const change = (title: string, distanceMs: number) => {
    const store = new WorkspaceContentService("w", folder, () => Date.now() + distanceMs);
    transaction(store, "save-page", (state) => {
      const page = { ...state.pages[0]!, title, revision: state.pages[0]!.revision + 1 };
      state.pages = [page];
      retain(store, page.id, page.revision, pageBytes(page), "user");
    });
  };
  const restart = () => {
    const store = start(folder);
    store.tick();
    return { state: store.snapshot().pageFileState, title: JSON.parse(readFileSync(path, "utf8")).title };
  };
  // With the clock 50 ms ahead, the revision is younger than the file. The file then counts as
  // left behind and is written anew.
  change("New", 50);
  expect(restart()).toEqual({ state: "ready", title: "New" });

  // With the clock 50 ms behind and the old bytes written once more, the file is younger than the
  // revision. Somebody may have put them there, so they are kept and the page is in conflict.
  change("Newer", -50);
  writeFileSync(path, saved);
  expect(restart()).toEqual({ state: "conflict", title: "Workspace" });
});

test("what a killed write left is removed with the next start, but no file of the user's", () => {
  const { store, path } = createStore();
  const suffix = "00000000-0000-4000-8000-000000000000.tmp";
  store.ingest("mine", `mine.${suffix}`, Buffer.from("mine"), "asset", null);
  // Both names look like those of unfinished writes, and so does the name of the ingested file.
  // The first gets an old time and is removed; the second is fresh and may belong to a write still
  // going on; the third is old too, but an item of the store.
  const [abandoned, running] = [
    path(`pages/home/page.json.1${suffix.slice(1)}`),
    path(`pages/home/page.json.${suffix}`),
  ];
  const mine = path(String(store.snapshot().items[0]?.path));
  for (const file of [abandoned, running]) writeFileSync(file, "{");
  for (const file of [abandoned, mine]) utimesSync(file, 1, 1);
  start(dirname(store.root));
  expect([abandoned, running, mine].map((file) => existsSync(file))).toEqual([false, true, true]);
});

test.each([6, 5])(
  "a list that no store of version %i wrote is refused at once, until somebody mends it",
  (version) => {
    const { store, path } = createStore();
    store.close();
    // Closed each time: who else has the database open keeps its log in the folder.
    const withDatabase = <Result>(work: (db: Sqlite.Database) => Result): Result => {
      const db = new Sqlite(path(DATABASE));
      try {
        return work(db);
      } finally {
        db.close();
      }
    };
    const write = (state: string) => withDatabase((db) => db.prepare("UPDATE state SET data = ?").run(state));
    const sound = withDatabase((db) => db.prepare<[], string>("SELECT data FROM state").pluck().get()!);
    // Two million empty items make about 6,000,000 bytes of valid JSON, at three bytes for "{}"
    // and its comma, so looking through the whole list takes time.
    write(JSON.stringify({ ...JSON.parse(sound), items: Array(2_000_000).fill({}) }));
    withDatabase((db) => db.pragma(`user_version = ${version}`));

    const look = () => start(dirname(store.root)).snapshot();
    // The application looks every few seconds, and each of these would take about one.
    for (let looks = 0; looks < 200; looks++) expect(look).toThrow(code("model"));
    // The refusal must not outlast the damage: with the old state back, the next look has to open
    // the store.
    write(sound);
    expect(look().pages).toHaveLength(1);
  },
);
