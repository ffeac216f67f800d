/*
 * Drives a started host through its bridge and its workspace manager to check how workspaces are
 * created, activated, renamed, moved, removed and stored. Each test gets a fresh home, and the
 * shared file variable points at the list saved there. Calling startHost again within a test
 * stands for a restart, because the new host loads what the earlier one saved. Failed saves are
 * provoked by putting a folder where the file belongs.
 */
import { mkdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { listGitWorktrees } from "@main/git/git-worktree";
import { registerHostedWorkspace, syncHostedWorkspaceName } from "@main/workspaces/hosted-workspaces";
import { type HostedBinding, validHostedBinding } from "@shared/hosted/hosted-workspace";
import { createRepo, writeFiles } from "@test/support/git";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { beforeEach, describe, expect, test, vi } from "vitest";

let file: string;
beforeEach(() => {
  file = join(freshHome().dataDir, "workspaces.json");
});

const namesIn = (path: string) =>
  JSON.parse(readFileSync(path, "utf8")).workspaces.map(({ name }: { name: string }) => name);

/** No file can be moved over a folder. */
function breakSaving() {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The file has to go first, as mkdirSync throws on an existing path; force also covers a file
  // that was never written.
  rmSync(file, { force: true });
  mkdirSync(file);
}

test("the first folder becomes active, a listed one is activated again, and all survive a restart", async () => {
  const { bridge } = await startHost();
  expect(await bridge.workspace.pathExists()).toBe(false);
  const a = await bridge.workspace.create("A", tempDir());
  const b = await bridge.workspace.create("B", tempDir());
  expect(a).toMatchObject({
    id: expect.stringMatching(/^ws-\d+-[0-9a-z]{6}$/),
    kind: "folder",
    color: "#3b82f6",
  });
  expect(b.color).toBe("#ef4444");
  expect(await bridge.workspace.getActive()).toEqual(a);
  // The trailing slash still names B's folder, so the listed record comes back with its own name
  // and "Again" is dropped.
  expect(await bridge.workspace.create("Again", `${b.path}/`)).toMatchObject({ id: b.id, name: "B" });

  const restarted = (await startHost()).bridge.workspace;
  // B leads because it was activated last; this list isn't in the order of creation.
  expect((await restarted.list()).map(({ name }) => name)).toEqual(["B", "A"]);
  expect((await restarted.getActive())?.id).toBe(b.id);
  expect(await restarted.pathExists()).toBe(true);
  // With A and B already listed, C gets the colour of A, so a colour doesn't identify a workspace.
  expect((await restarted.create("C", tempDir())).color).toBe("#3b82f6");
});

test("removing the active workspace activates the first of the stored list", async () => {
  const { bridge, workspaceManager } = await startHost();
  const first = await bridge.workspace.create("First", tempDir());
  const recent = await bridge.workspace.create("Recent", tempDir());
  const doomed = await bridge.workspace.create("Doomed", tempDir());
  // Recent is used right before Doomed, so choosing by last use would pick it; First wins by its
  // place in the stored list.
  await bridge.workspace.setActive(recent.id);
  await bridge.workspace.setActive(doomed.id);
  const told: unknown[] = [];
  workspaceManager.onActiveWorkspaceChanged((id) => told.push(["active", id]));
  // Reading the file inside the listener shows that the shorter list was already saved when the
  // removal is announced. Both listeners push to one array, which fixes their order too.
  workspaceManager.onWorkspaceRemoved((id) => told.push(["removed", id, namesIn(file)]));

  expect(await bridge.workspace.remove(doomed.id)).toEqual({});
  expect(told).toEqual([
    ["active", first.id],
    ["removed", doomed.id, ["First", "Recent"]],
  ]);
  await expect(bridge.workspace.remove(doomed.id)).rejects.toThrow(`Workspace not found: ${doomed.id}`);
});

test("a removed folder has its old id when it is opened again, also by a link and after a restart", async () => {
  const first = await startHost();
  const open = (path: string, { bridge } = first) => bridge.workspace.create("Folder", path);
  const { path, id } = await open(tempDir("azores"));
  const link = join(tempDir(), "link");
  symlinkSync(path, link);
  const linked = await open(link);
  // A link counts as a folder of its own, although it leads to the same place.
  expect(linked.id).not.toBe(id);
  for (const listed of [id, linked.id]) await first.bridge.workspace.remove(listed);

  const again = await startHost();
  // Four folders are opened at once, but the first two are spellings of one path and must share a
  // record. That leaves three workspaces, not four.
  const opened = await Promise.all([path, `${path}/`, link, tempDir()].map((folder) => open(folder, again)));
  expect(opened.map((record) => record.id)).toEqual([id, id, linked.id, expect.stringMatching(/^ws-/)]);
  expect(await again.bridge.workspace.list()).toHaveLength(3);
  for (const listed of [linked.id, id]) await again.bridge.workspace.remove(listed);
  expect((await open(`${path}/.`, again)).id).toBe(id);
});

test("a name is stored trimmed, and taken back when it is invalid or can't be saved", async () => {
  const { workspace } = (await startHost()).bridge;
  const { id } = await workspace.create("Old", tempDir());
  await workspace.rename(id, "  New ");
  expect(namesIn(file)).toEqual(["New"]);
  // A name of only spaces is empty after trimming, and one of 181 characters is too long.
  for (const name of ["  ", "x".repeat(181)]) {
    await expect(workspace.rename(id, name)).rejects.toThrow("Invalid workspace name");
  }
  breakSaving();
  await expect(workspace.rename(id, "Lost")).rejects.toThrow();
  // The rename must be undone in memory when saving fails, or the running host would show a name
  // that a restart loses.
  expect((await workspace.getActive())?.name).toBe("New");
});

test("a list that can't be stored fails each change of it, but keeps nobody in a workspace", async () => {
  const { workspace } = (await startHost()).bridge;
  const repo = await workspace.create("Repo", createRepo("repo"));
  const other = await workspace.create("Other", tempDir());
  const listed = await workspace.list();
  breakSaving();
  // These are functions, not promises, so that each change starts only after the one before it has
  // failed.
  const refused = [
    () => workspace.create("Lost", tempDir()),
    () => workspace.createTab({ sourceWorkspaceId: repo.id, startOru: false }),
    () => workspace.changePath(repo.id, tempDir()),
    () => workspace.remove(repo.id),
  ];
  // The second argument labels a failure with the source text of the change that wasn't refused.
  for (const change of refused) await expect(change(), `${change}`).rejects.toThrow();
  expect(await workspace.list()).toEqual(listed);
  expect(await workspace.getActive()).toEqual(repo);
  // Only the repository's own worktree may remain; one made for the refused tab would otherwise be
  // left on disk.
  expect(await listGitWorktrees(repo.path)).toHaveLength(1);

  // Switching succeeds while the file still can't be written. The choice stays in memory and
  // reaches the disk with the next save that works, which is the one for "Added".
  await workspace.setActive(other.id);
  rmSync(file, { recursive: true });
  await workspace.create("Added", tempDir());
  const restarted = (await startHost()).bridge.workspace;
  expect((await restarted.getActive())?.id).toBe(other.id);
  expect(await restarted.list()).toHaveLength(3);
});

test("a damaged file is read from its backup and never replaces it", async () => {
  const first = (await startHost()).bridge.workspace;
  await first.create("A", tempDir());
  await first.create("B", tempDir());
  // The backup is one save behind: the file held A and B, the backup only A. B is therefore lost
  // here, and adding C gives A and C. The backup must still read A afterwards, not the damaged
  // text.
  writeFileSync(file, '{"workspaces": [{"id"');

  const { workspace } = (await startHost()).bridge;
  await workspace.create("C", tempDir());
  expect(namesIn(file)).toEqual(["A", "C"]);
  expect(namesIn(`${file}.bak`)).toEqual(["A"]);
});

test("records of older versions load, and an active id that names nothing is given to the next folder", async () => {
  const old = { id: "ws-1", name: "Old", path: tempDir(), lastActiveAt: 1, extra: true };
  // The null entry is dropped. The old record gets the missing kind and keeps its unknown field,
  // so loading loses nothing it doesn't understand.
  writeFileSync(file, JSON.stringify({ workspaces: [null, old], activeWorkspaceId: "ws-gone" }));
  const { workspace } = (await startHost()).bridge;
  expect(await workspace.list()).toEqual([{ ...old, kind: "folder" }]);
  expect(await workspace.getActive()).toBeNull();
  const added = await workspace.create("New", tempDir());
  expect(await workspace.getActive()).toEqual(added);
});

test("files are watched only on demand and only in the active workspace's current folder", async () => {
  const { bridge, workspaceManager } = await startHost();
  const a = await bridge.workspace.create("A", tempDir());
  const b = await bridge.workspace.create("B", tempDir());
  const changed: string[] = [];
  bridge.onFileChange(({ relativePath }) => changed.push(relativePath));
  expect(workspaceManager.files.getWatchedWorkspaceId()).toBeNull();
  workspaceManager.files.setFileWatchDemand(true);
  expect(workspaceManager.files.getWatchedWorkspaceId()).toBe(a.id);
  await bridge.workspace.setActive(b.id);

  const moved = tempDir();
  // A refused move must not disturb the workspace, which is moved properly right after.
  await expect(bridge.workspace.changePath(b.id, `${moved}/no`)).rejects.toThrow("Folder does not exist:");
  await bridge.workspace.changePath(b.id, moved);
  // Written again on every try, as the watcher may not be ready for the first.
  await vi.waitFor(
    () => {
      // Neither write may be reported: A isn't active, and b.path is the folder that B has left.
      // One stray report would stay in the array and fail every later try.
      writeFiles(a.path, { "a.txt": "a" });
      writeFiles(b.path, { "b.txt": "b" });
      // The time gives the file new content on each try, and the set folds the repeated reports
      // into one.
      writeFiles(moved, { "moved.txt": String(Date.now()) });
      expect([...new Set(changed)]).toEqual(["moved.txt"]);
    },
    { timeout: 20_000, interval: 1000 },
  );
  workspaceManager.files.setFileWatchDemand(false);
  expect(workspaceManager.files.getWatchedWorkspaceId()).toBeNull();
});

test("git answers for the workspace on view before it goes on with those that were left", async () => {
  const { bridge, workspaceManager } = await startHost();
  const { registry, files } = workspaceManager;
  const [left, shown] = [
    await bridge.workspace.create("Left", createRepo("left")),
    await bridge.workspace.create("Shown", createRepo("shown")),
  ];
  let answered = 0;
  const readBranch = async ({ id }: { id: string }) => {
    expect(await files.getFileService(id)?.getGitBranch()).toBe("main");
    // The count at the time of an answer is its rank among all answers.
    return ++answered;
  };
  // Nothing is awaited yet, so sixty questions for the workspace being left are pending when the
  // other one comes on view.
  const questions = Array.from({ length: 60 }, () => readBranch(left));
  registry.activeId = shown.id;
  files.rearm();
  // A rank below 30 means that at most 28 of the sixty earlier questions were answered first;
  // plain queue order would give 61.
  expect(await readBranch(shown)).toBeLessThan(30);
  await Promise.all(questions);
});

// Arguments go to the channels raw, past the typed bridge. Tab options may be null but not an
// array, and the null row fails only because the fresh home has no workspace to start from.
// Messages are matched by part, so the rows hold fragments.
test.each([
  ["workspace:create", ["name", 1], "path must be a string"],
  ["workspace:create-tab", [[]], "Tab options must be an object"],
  ["workspace:create-tab", [{ name: 1, startOru: 1 }], "tab name must be a string"],
  ["workspace:create-tab", [{ startOru: "no" }], "startOru must be a boolean"],
  ["workspace:create-tab", [null], "No source workspace available for a new tab"],
  ["workspace:start-oru", ["ws-1", { cwd: 1 }], "cwd must be a string"],
  ["workspace:start-oru", ["ws-1"], "Workspace not found: ws-1"],
  ["repo-set:save", [{ name: "x" }], "A repo set needs a name and a members array"],
  ["repo-set:save", [{ name: "x", members: [{ name: "a" }] }], "Each repository needs a name, a sourcePath"],
  ["linked-task:create", [{ setId: "x", mode: "both" }], "A linked task needs a setId"],
  ["linked-task:add-repo", ["ws-1"], "workspaceId and path must be strings"],
  [
    "linked-task:ship",
    ["ws-1", { message: "", title: "", body: "", newFiles: [] }],
    "Ship all needs a message",
  ],
  [
    "linked-task:ship",
    ["ws-1", { message: "", title: "", body: "", newFiles: { a: [1] } }],
    "newFiles must map",
  ],
  ["linked-task:ship", ["ws-1", { message: "", title: "", body: "", newFiles: {} }], "not a linked task"],
])("%s refuses %j", async (channel, args, message) => {
  await expect((await startHost()).invoke(channel, args)).rejects.toThrow(message);
});

describe("hosted workspaces", () => {
  const binding: HostedBinding = {
    origin: "https://app.example.com",
    accountId: "account",
    workspaceId: "agency",
    contentAuthorityId: "authority",
    visibility: "agency",
  };
  const other = { ...binding, accountId: "other" };

  test("a binding needs a bare https origin and short ids", () => {
    expect(validHostedBinding(binding)).toBe(true);
    const origins = ["http://a.com", "https://a.com/", "https://u@a.com", "https://"].map((origin) => ({
      origin,
    }));
    for (const change of [
      ...origins,
      { accountId: "" },
      { workspaceId: "x".repeat(256) },
      { visibility: "all" },
    ]) {
      // Each change is laid over a valid binding, so a refusal can only come from that one field.
      expect(validHostedBinding({ ...binding, ...change }), JSON.stringify(change)).toBe(false);
    }
  });

  test("they get a private folder, keep their identity and take their name from the service", async () => {
    const { workspaceManager: manager } = await startHost();
    const record = await registerHostedWorkspace(manager, "hosted-1", { binding, workspaceName: "Agency" });
    // The mask leaves only the permission bits: full access for the owner, none for others.
    expect(statSync(record.path).mode & 0o777).toBe(0o700);
    // Registering doesn't activate the workspace, even when it is the only one.
    expect(manager.getActiveWorkspace()).toBeNull();
    await manager.createWorkspace("Local", tempDir());

    // The same id with the same binding updates the existing record; with another account it is
    // refused, so an id can't pass from one account to another.
    const again = await registerHostedWorkspace(manager, "hosted-1", { binding, workspaceName: "Renamed" });
    expect(again).toEqual({ ...record, name: "Renamed" });
    await expect(
      registerHostedWorkspace(manager, "hosted-1", { binding: other, workspaceName: "X" }),
    ).rejects.toThrow("Hosted workspace identity mismatch");
    await expect(manager.renameWorkspace("hosted-1", "Mine")).rejects.toThrow(
      "Hosted rename requires Morlex",
    );
    await syncHostedWorkspaceName(manager, "hosted-1", { binding, workspaceName: "Synced" });
    // A name from a foreign binding is ignored without an error, whereas registering with that
    // binding throws.
    await syncHostedWorkspaceName(manager, "hosted-1", { binding: other, workspaceName: "Foreign" });
    expect(namesIn(file)).toEqual(["Local", "Synced"]);

    breakSaving();
    await expect(
      registerHostedWorkspace(manager, "hosted-2", { binding: other, workspaceName: "X" }),
    ).rejects.toThrow();
    // After a failed save the workspace must not stay listed in memory either.
    expect(manager.getWorkspace("hosted-2")).toBeNull();
  });
});
