/*
 * Checks how a workspace folder fares when something other than the running host changes it:
 * cloning, formatters, sync programs, loss or damage of the database, or sheer size. Each test
 * gets a workspace with one page from `openPages`, alters files directly, mostly while the host is
 * stopped, and then reads or saves over the bridge. The pages exist twice, in an SQLite database
 * and as JSON files, and many of the expectations are about which of the two counts and that
 * neither is overwritten unasked. File dialogs are mocked, and their answers must be queued before
 * the call that opens them.
 */
import {
  cpSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import type { ContentCommand } from "@shared/content/content-command";
import { startHost } from "@test/support/host";
import { overwriteTable } from "@test/support/overwrite-table";
import { freshHome, tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { expect, test } from "vitest";

const DATABASE = ".zol/state/workspace.sqlite";

/** A workspace with one page, as the window reaches it. */
async function openPages() {
  freshHome();
  let host = await startHost();
  const { id, path: folder } = await host.bridge.workspace.create("Azores", tempDir("azores"));
  const root = join(folder, "workspace-content");
  const command = (change: ContentCommand) => host.bridge.content.command(id, change);
  const opened = {
    id,
    root,
    // A function, because `restart` replaces the host; one taken out beforehand would be the
    // stopped one.
    host: () => host,
    command,
    read: () => host.bridge.content.get(id),
    // The first page starts at revision 1, so a test's first save passes 1 and leaves 2.
    save: (expectedRevision: number, body: string) =>
      command({ type: "save-page", expectedRevision, title: "Home", body, blocks: [] }),
    // Runs `meanwhile` while no host has the folder open, then starts a new one on the same home.
    async restart(meanwhile: () => void) {
      await host.stop();
      meanwhile();
      host = await startHost();
    },
  };
  expect(await command({ type: "initialize", starter: "blank" })).toMatchObject({ ok: true });
  return opened;
}

/** With the page in this state. */
const answer = (page: object) => ({ ok: true, value: { page } });

// Each change is valid SQL that SQLite carries out without complaint, so the refusal has to come
// from the host's own look at the schema. Some would cost time merely by being read: the computed
// column builds 2,000,000 characters per row, as `hex` writes two for each of 1,000,000 bytes.
test.each([
  ["a view", "ALTER TABLE state RENAME TO kept; CREATE VIEW state AS SELECT * FROM kept"],
  ["a trigger", "CREATE TRIGGER t AFTER INSERT ON events BEGIN DELETE FROM revisions; END"],
  ["a virtual table", "CREATE VIRTUAL TABLE t USING fts5(text)"],
  ["a computed column", "ALTER TABLE events ADD COLUMN slow AS (hex(zeroblob(1000000)))"],
  ["a rule of its own", "CREATE TABLE t (text CHECK (text LIKE '%a%a%'))"],
  ["no end of tables", Array.from({ length: 200 }, (_, index) => `CREATE TABLE t${index} (a)`).join(";")],
  ["an index on a result", "CREATE INDEX t ON state (data LIKE '%a%a%')"],
])("the pages of a cloned folder whose database holds %s are not opened", async (_what, change) => {
  const { root, restart, read } = await openPages();
  await restart(() => {
    const db = new Sqlite(join(root, DATABASE));
    db.exec(change);
    db.close();
  });
  expect(await read()).toEqual({ ok: false, error: "model" });
});

// Both rewrites change the bytes but not the parsed values: the first drops all indentation, the
// second turns every line feed into a carriage return and line feed.
test.each([
  ["a formatter", (text: string) => JSON.stringify(JSON.parse(text))],
  ["a checkout with other line endings", (text: string) => text.replaceAll("\n", "\r\n")],
])("what %s wrote anew is no edit, and the next save gives it its form back", async (_, rewrite) => {
  const { root, restart, save } = await openPages();
  const [model, home] = [join(root, ".zol/model/content.json"), join(root, "pages/home/page.json")];
  const rewriteAll = () => {
    for (const path of [model, home]) writeFileSync(path, rewrite(readFileSync(path, "utf8")));
  };
  // Read before the rewrite, to compare the file byte for byte after the save.
  const original = readFileSync(model, "utf8");
  rewriteAll();
  // "ready" shows that the rewritten file was not taken for an edit; one with other content would
  // give "conflict", as in the next test.
  expect(await save(1, "While it runs")).toMatchObject(answer({ revision: 2, fileState: "ready" }));
  expect(readFileSync(model, "utf8")).toBe(original);
  expect(readFileSync(home, "utf8")).toContain('\n  "body": "While it runs",\n');
  // The same again with the host stopped, so that it meets the rewritten files at its start.
  await restart(rewriteAll);
  expect(await save(2, "Before it starts")).toMatchObject(answer({ revision: 3, fileState: "ready" }));
});

test("an idle machine leaves what another one saved as it arrives, file by file", async () => {
  const { root, host, read, save } = await openPages();
  // Runs the periodic look at once instead of waiting for its turn.
  const look = () => host().context.workspaceContent.content.tick(() => {});
  const otherFolder = tempDir("other");
  cpSync(root, join(otherFolder, "workspace-content"), { recursive: true });
  // Plays the other machine: a second service on a copy of the folder, which shares no files with
  // the host's.
  const other = new WorkspaceContentService("other", otherFolder);
  other.command({ type: "save-page", expectedRevision: 1, title: "Home", body: "from there", blocks: [] });
  /** As sync programs do. */
  const bring = (path: string) => {
    // Copied under another name and then renamed, so the host sees either the old file or the
    // whole new one.
    cpSync(join(other.root, path), join(root, `${path}.part`));
    renameSync(join(root, `${path}.part`), join(root, path));
  };

  const before = readFileSync(join(root, DATABASE));
  // The page file arrives ahead of its database, so for a while the two disagree.
  bring("pages/home/page.json");
  await look();
  expect(await read()).toMatchObject(answer({ revision: 1, fileState: "conflict" }));
  // Looking must not write: a database changed here would compete with the one still on its way.
  expect(readFileSync(join(root, DATABASE)).equals(before)).toBe(true);
  bring(DATABASE);
  await look();
  expect(await read()).toMatchObject(answer({ body: "from there", fileState: "ready" }));
  // Revision 2 is the other machine's save, which came with its database.
  expect(await save(2, "from here")).toMatchObject(answer({ body: "from here", fileState: "ready" }));
});

test("a full workspace still takes new names for its documents and pages into the trash, and says that it is full", async () => {
  const MEGABYTE = 1024 * 1024;
  const { id, root, host, command, save } = await openPages();
  // Fills the database with stored revisions behind the service's back, through a connection of
  // its own. The size may be a fraction as long as it gives whole bytes: 95.5 megabytes are
  // 100,139,008.
  const keep = (id: string, revision: number, digest: string, megabytes: number) => {
    const db = new Sqlite(join(root, DATABASE));
    const insert = db.prepare("INSERT INTO revisions VALUES (?, ?, 1, 'user', ?, zeroblob(?))");
    insert.run(id, revision, digest, megabytes * MEGABYTE);
    db.close();
  };
  const page = { id: "a", parentId: null, title: "A", body: "", document: null };
  expect(await command({ type: "create-page", ...page })).toMatchObject({ ok: true });
  const document = join(tempDir(), "plan.pdf");
  writeFileSync(document, Buffer.alloc(4 * MEGABYTE));
  const { shell, bridge } = host();
  shell.dialogs.open.mockResolvedValueOnce([document]);
  const imported = await bridge.content.import(id, "a");
  // Narrows the type; `unreachable` throws if the import was refused.
  const item = imported.ok ? imported.value.items[0]! : expect.unreachable();

  const rename = { type: "rename-file", id: item.id, name: "Plan" } as const;
  keep("old", 1, "", 100);
  expect(await command({ ...rename, expectedRevision: 1 })).toMatchObject({ ok: true });
  // As older versions did with every new name.
  keep(item.id, 1, item.digest, 95.5);
  // The rows added so far come to 195.5 megabytes, 100 and 95.5, and a save still passes. Another
  // 95.5 make 291, and the next save is refused as "full".
  expect(await save(1, "There is room")).toMatchObject({ ok: true });
  keep("old", 2, "", 95.5);
  expect(await save(2, "There is none")).toEqual({ ok: false, error: "full" });
  // The first rename took the document from revision 1 to 2. This one passes although the save
  // just before it did not.
  expect(await command({ ...rename, expectedRevision: 2 })).toMatchObject({ ok: true });
  const expectedPages = [{ id: "a", revision: 1 }];
  expect(await command({ type: "trash-page", id: "a", expectedPages })).toMatchObject({ ok: true });
});

test("a Markdown file becomes a page in whichever encoding it tells; others are refused with the reason", async () => {
  const { id, host } = await openPages();
  const path = join(tempDir(), "Café.md");
  // Returns the body of the imported page, or the code of the refusal. The title comes from the
  // file name and repeats with each import, hence `findLast`.
  async function importPage(bytes: Buffer) {
    writeFileSync(path, bytes);
    host().shell.dialogs.open.mockResolvedValueOnce([path]);
    const reply = await host().bridge.content.importPage(id, null);
    return reply.ok ? reply.value.pages.findLast(({ title }) => title === "Café")?.body : reply.error;
  }
  const text = "# Café\n\nà la carte\n";
  const littleEndian = Buffer.from(`\ufeff${text}`, "utf16le");
  // The byte order mark tells the encoding and is not part of the body, which is compared with the
  // text without it.
  expect(await importPage(Buffer.from(`\ufeff${text}`))).toBe(text);
  expect(await importPage(littleEndian)).toBe(text);
  // `swap16` works in place, so a copy is swapped to get the big-endian form.
  expect(await importPage(Buffer.from(littleEndian).swap16())).toBe(text);
  expect(await importPage(Buffer.from("x".repeat(100_000)))).toHaveLength(100_000);
  // In Latin-1 the é is the single byte E9, which is not valid UTF-8 before a line feed. The
  // UTF-16 text below has no mark to tell what it is.
  expect(await importPage(Buffer.from(text, "latin1"))).toBe("no-text");
  expect(await importPage(Buffer.from(text, "utf16le"))).toBe("no-text");
  // One character beyond the 100,000 accepted above.
  expect(await importPage(Buffer.from("x".repeat(100_001)))).toBe("page-limit");
  expect(await importPage(Buffer.alloc(300_000, "x"))).toBe("page-limit");
});

test.each([
  ["missing", (path: string) => rmSync(path)],
  ["empty", (path: string) => truncateSync(path)],
])("pages whose database is %s are left alone until a backup is restored", async (_, lose) => {
  const { id, root, host, command, read, save, restart } = await openPages();
  const backup = join(tempDir(), "backup.json");
  host().shell.dialogs.save.mockResolvedValueOnce(backup);
  expect(await host().bridge.content.backup(id)).toEqual({ ok: true, value: true });
  const { name } = (await host().bridge.workspace.getActive())!;
  const defaultPath = `${name} workspace-content.backup.json`;
  expect(host().shell.dialogs.save).toHaveBeenCalledWith(expect.objectContaining({ defaultPath }));
  // Makes the page file newer than the backup, which matters once the backup is restored.
  await save(1, "since the backup");
  await restart(() => lose(join(root, DATABASE)));

  const files = () => readdirSync(root, { recursive: true });
  const before = files();
  expect(await read()).toMatchObject({ ok: true, value: { initialized: false, isDatabaseLost: true } });
  // A new store is refused here, since the page files show that there was one before.
  expect(await command({ type: "initialize", starter: "blank" })).toEqual({
    ok: false,
    error: "database-lost",
  });
  expect(await host().bridge.content.library()).toMatchObject({
    value: { workspaces: [{ personal: true }, { id, error: "database-lost" }] },
  });
  // None of the refused calls may have added or removed a file.
  expect(files()).toEqual(before);
  const other = join(tempDir(), "package.json");
  writeFileSync(other, "{}");
  // The answers are used up in order: the first restore gets a JSON file that is no backup, the
  // second the real one.
  host().shell.dialogs.open.mockResolvedValueOnce([other]).mockResolvedValueOnce([backup]);
  expect(await host().bridge.content.restore(id)).toEqual({ ok: false, error: "no-backup" });
  // The database is back at the empty body of the backup while the file holds the later text. That
  // is reported as a conflict, and the file stays as it is.
  expect(await host().bridge.content.restore(id)).toMatchObject(answer({ body: "", fileState: "conflict" }));
  expect(readFileSync(join(root, "pages/home/page.json"), "utf8")).toContain("since the backup");
  expect(await host().bridge.content.library()).toMatchObject({
    value: { workspaces: [{ personal: true }, { id, status: "ready" }] },
  });
});

// Three degrees of damage: the last 4,096 bytes gone, one table overwritten, and a line of text in
// place of the whole database.
test.each([
  ["was cut off", (path: string) => truncateSync(path, statSync(path).size - 4096)],
  ["is damaged beside its state", (path: string) => overwriteTable(path, "revisions")],
  [
    "is what Git LFS leaves",
    (path: string) => writeFileSync(path, "version https://git-lfs.example/spec/v1\n"),
  ],
])(
  "where the database %s, a backup or a new store takes its place, and it stays beside that",
  async (_, damage) => {
    const { id, root, host, command, read, save, restart } = await openPages();
    const backup = join(tempDir(), "backup.json");
    const place = join(root, DATABASE);
    await save(1, "kept");
    host().shell.dialogs.save.mockResolvedValueOnce(backup);
    await host().bridge.content.backup(id);
    // Lists the damaged databases that were set aside next to the current one.
    const kept = () => readdirSync(dirname(place)).filter((name) => name.includes(".sqlite.broken-"));

    await restart(() => damage(place));
    const damaged = readFileSync(place);
    // Where little is damaged, it takes a change to find it.
    expect(await save(2, "lost")).toMatchObject({ ok: false });
    expect(await read()).toMatchObject({ ok: true, value: { initialized: false, isDatabaseDamaged: true } });
    expect(await host().bridge.content.library()).toMatchObject({
      value: { workspaces: [{ personal: true }, { id, error: "database-damaged" }] },
    });
    // Finding the damage changes nothing: the file is the same and none is set aside until
    // something is to take its place.
    expect([readFileSync(place), kept()]).toEqual([damaged, []]);
    host().shell.dialogs.open.mockResolvedValueOnce([backup]);
    expect(await host().bridge.content.restore(id)).toMatchObject(answer({ body: "kept" }));
    // Restoring moved the damaged file aside with its bytes intact.
    expect(kept().map((name) => readFileSync(join(dirname(place), name)))).toEqual([damaged]);

    await restart(() => damage(place));
    // Only there to bring the damage to light, so its reply is not checked.
    await save(2, "lost");
    // Unlike a missing database, a damaged one may give way to a new store, because it is kept.
    expect(await command({ type: "initialize", starter: "blank" })).toMatchObject({ ok: true });
    expect(await read()).toMatchObject({ ok: true, value: { initialized: true, pages: [{ id: "home" }] } });
    expect(await host().bridge.content.library()).toMatchObject({
      value: { workspaces: [{ personal: true }, { id, status: "ready" }] },
    });
    // The second damaged file joins the first instead of replacing it.
    expect(kept()).toHaveLength(2);
    // Starting a new store leaves the earlier page file with its text.
    expect(readFileSync(join(root, "pages/home/page.json"), "utf8")).toContain("kept");
  },
);
