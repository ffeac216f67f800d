/*
 * Checks that the host reads from a private copy of the tool's SQLite index while changes still go
 * into the tool's own file. The first test drives the copy directly, through a stale, a damaged
 * and a missing source; the second starts a whole host and follows one change from the write until
 * it can be read.
 */
import { existsSync, readdirSync, statSync, utimesSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { CommsOwnedIndex } from "@main/comms/owned-index";
import { startComms } from "@test/support/comms";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import Sqlite from "better-sqlite3";
import { expect, test, vi } from "vitest";
import { startCommsHost } from "./comms-host";

test("the copy follows the tool's index, and outlives one that can't be read", async () => {
  const { indexPath } = startComms();
  const root = tempDir();
  const copy = new CommsOwnedIndex(root, indexPath);
  const path = await copy.ensure();
  expect(path).toBe(join(root, "comms/index/comms.sqlite"));
  // Opens the file anew for each count, so it reads whatever copy now stands at the path, and
  // closes it again so that no handle stays on a file that is to be replaced.
  const count = () => {
    const db = new Sqlite(path, { readonly: true });
    const messages = db.prepare("SELECT count(*) FROM messages").pluck().get();
    db.close();
    return messages;
  };
  const before = count();
  // The application ended in the middle of a copy.
  writeFileSync(`${path}.1.tmp`, "private");

  // The tool at work: its changes stand in the log beside the main file, which doesn't move.
  const tool = new Sqlite(indexPath);
  tool.pragma("journal_mode = WAL");
  const old = new Date(Date.now() - 60_000);
  tool.exec("DELETE FROM messages WHERE id = (SELECT min(id) FROM messages)");
  utimesSync(indexPath, old, old);
  // The main file is dated a minute back and the log a second ahead. Only the log tells that
  // something changed, so a check of the main file's time alone would keep the old copy. The
  // tool's connection stays open meanwhile, as closing the last one would fold the log into the
  // main file.
  const soon = new Date(Date.now() + 1_000);
  utimesSync(`${indexPath}-wal`, soon, soon);
  await copy.ensure();
  expect(count()).toBe(Number(before) - 1);
  // The half-written file from before is gone, and the copy stands alone, without a log of its
  // own.
  expect(readdirSync(dirname(path))).toEqual(["comms.sqlite"]);

  // The source still opens as a database but lacks a table that is needed. The refresh has to fail
  // before it touches the copy in use, whose count stays the same.
  tool.exec("DROP TABLE messages");
  await expect(copy.refresh()).rejects.toThrow("no such table");
  tool.close();
  expect(count()).toBe(Number(before) - 1);
  expect(readdirSync(dirname(path))).toEqual(["comms.sqlite"]);
  // The mask picks the rights of group and others: 0o700 gives 0, while 0o750 would give 0o050.
  // Windows has no such bits to check.
  if (process.platform !== "win32") expect(statSync(dirname(path)).mode & 0o077).toBe(0);
  // The folder already holds a usable copy, yet a source that isn't there is reported.
  await expect(new CommsOwnedIndex(root, join(root, "missing")).ensure()).rejects.toThrow(
    "Comms source index is unavailable.",
  );
});

test("the tool goes on writing into its own index, and the host soon reads what it wrote", async () => {
  setEnv({ MORLEX_ORU_COMMS_OWNED_INDEX: "1", MORLEX_ORU_COMMS_ENGINE: "ts" });
  const { request, comms, dataDir } = await startCommsHost();
  // The copy may appear some time after the host has started, so its file is awaited before
  // anything is read.
  await vi.waitFor(() => expect(existsSync(join(dataDir, "comms/index/comms.sqlite"))).toBe(true), 10_000);
  const actions = async () => JSON.stringify(await request({ kind: "attention" }));
  // The title must be absent at first, or finding it later would prove nothing.
  expect(await actions()).not.toContain("Ask for the dates");

  const { items } = (await request({ kind: "search", query: "dates" })) as unknown as {
    items: { id: string }[];
  };
  await request({ kind: "actionCreate", id: items[0]!.id, title: "Ask for the dates" });
  expect(await actions()).toContain("Ask for the dates");
  // The write ran exactly once, and on the tool's index. Had it gone into the copy, the next
  // refresh would have wiped it out.
  const written = comms.runs().filter(({ args }) => args[0] === "action-create");
  expect(written).toMatchObject([{ index: comms.indexPath }]);
});
