/*
 * Moves a local content store to a hosted workspace and checks what the user gets back.
 * openMigration joins a local registry, a fake hosted service and a fake shell, and the tests call
 * the migration through the bridge of an opened page. The migrate helper asks for the inventory
 * first, so that ids and revision agree with the store unless a test overrides them. Results show
 * in the reply, in the requests kept in sent and in whether the local store still takes commands.
 */
import { registerMigrationHandlers } from "@main/content/hosted-migration";
import { createHostChannels } from "@main/ipc/channels";
import type { IpcContext } from "@main/ipc/context";
import type { MigrationSelection } from "@shared/hosted/migration-inventory";
import { openRegistry } from "@test/support/content-registry";
import { createPage } from "@test/support/content-store";
import { createFakeConnections, hostedBinding } from "@test/support/fake-connections";
import { createFakeShell } from "@test/support/fake-shell";
import { expect, test } from "vitest";

/** A page on a workspace with three movable rows, whose hosted side takes what it is sent. */
function openMigration() {
  const { registry } = openRegistry("w");
  const service = createFakeConnections();
  registry.configureHosted(service.hosted, () => "w");
  const mine = hostedBinding("mine", { visibility: "personal" });
  service.connect("w", hostedBinding("office"), mine);
  const store = registry.get("w");
  store.command(createPage("template", { isTemplate: true }));
  store.ingest("o", "a.txt", Buffer.from("a"), "asset", null);

  const sourceAuthority = store.snapshot().contentWorkspaceId;
  // Has to be taken before the next statement replaces it: read inside the new function, it would
  // be that function itself, and a snapshot request would call itself without end.
  const snapshotAnswer = service.answer.getMockImplementation()!;
  service.answer.mockImplementation((method, args, targetAuthority) =>
    method === "migrationImport"
      ? { ok: true, value: { id: "r", ids: args[1], revisions: 3, sourceAuthority, targetAuthority } }
      : snapshotAnswer(method, args, targetAuthority),
  );

  const shell = createFakeShell();
  const context = { ...createHostChannels(shell.ipc), shell } as unknown as IpcContext;
  // Shrinks the backup to its store id and format, so that a sent request can be compared as the
  // short text "w oru-desktop-content-backup/6". It throws if the backup isn't JSON.
  const localBackup = (id: string, backup: string) => `${id} ${JSON.parse(backup).format}`;
  registerMigrationHandlers(context, { registry, localBackup });
  const { hosted } = shell.openPage().bridge;
  async function inventory() {
    const reply = await hosted.inventory("w");
    if (!reply.ok) throw new Error(reply.error);
    return reply.value;
  }
  // The inventory is read anew on each call and fields are spread last, so a test that passes
  // nothing sends the current revision and the ids of all rows.
  async function migrate(fields: Partial<MigrationSelection> = {}) {
    const { rows, sourceRevision } = await inventory();
    const ids = rows.map(({ id }) => id);
    return hosted.migrate("w", { ids, sourceRevision, visibility: "agency", archive: false, ...fields });
  }
  return { ...service, store, hosted, inventory, migrate };
}

test("moves what the user chose, and closes the local store when asked to", async () => {
  const { migrate, inventory, sent, store } = openMigration();
  expect((await inventory()).rows.map(({ kind, excluded }) => [kind, excluded])).toEqual([
    ["page", false],
    ["template", false],
    ["file", false],
  ]);
  expect(await migrate({ visibility: "personal", ids: ["home"] })).toMatchObject({
    ok: true,
    value: { ids: ["home"], targetAuthority: "mine" },
  });
  expect(sent.at(-1)).toMatchObject({
    path: "/api/v1/oru/content/personal/rpc/migrationImport",
    write: true,
    args: ["w oru-desktop-content-backup/6", ["home"], 1],
  });
  expect(await migrate({ archive: true })).toMatchObject({ ok: true });
  // The earlier move of "home" took nothing out of the local store: all three rows are still
  // listed, even after archiving.
  expect(await inventory()).toMatchObject({ archived: true, rows: { length: 3 } });
  expect(() => store.command(createPage("late"))).toThrow("access-removed");
  expect(await migrate()).toEqual({ ok: false, error: "invalid" });
});

test("refuses a choice that the store no longer agrees with, and sends nothing", async () => {
  const { migrate, sent, store, hosted } = openMigration();
  const { revision } = store.snapshot();
  const refused = { ok: false, error: "invalid" };
  // Archiving needs the full choice. "home" is one of three rows, so closing the store would leave
  // two behind.
  expect(await migrate({ archive: true, ids: ["home"] })).toEqual(refused);
  expect(await migrate({ ids: ["nobody"] })).toEqual(refused);
  // The new page raises the store's revision, which makes the one read at the start of the test
  // stale.
  store.command(createPage("new"));
  expect(await migrate({ sourceRevision: revision })).toEqual(refused);
  expect(await hosted.inventory("nowhere")).toEqual({ ok: false, error: "storage" });
  expect(sent).toEqual([]);
});

test("keeps the local store open when the receipt is for another store", async () => {
  const { migrate, answer, inventory } = openMigration();
  const right = answer.getMockImplementation()!;
  // Snapshots still come from "office", so the migration gets as far as the import; its receipt
  // then names "other" as the target.
  answer.mockImplementation((method, args) =>
    right(method, args, method === "snapshot" ? "office" : "other"),
  );
  expect(await migrate({ archive: true })).toEqual({ ok: false, error: "storage" });
  expect((await inventory()).archived).toBe(false);
});
