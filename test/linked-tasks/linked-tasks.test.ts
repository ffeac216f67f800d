import { existsSync, readFileSync, rmSync } from "node:fs";
import { basename, join } from "node:path";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { hasSomethingToShip } from "@shared/workspaces/linked-task";
import { addHook, commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { startHost } from "@test/support/host";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";
import { hostWithSet } from "./task-fixture";

const readJson = (path: string) => JSON.parse(readFileSync(path, "utf8"));
const branchesOf = (repo: string) => git(repo, "branch", "--format=%(refname:short)").split("\n");

test("an isolated task gives every repository a worktree on one branch, and tells the engine of them", async () => {
  const [app, api] = [createRepo("app"), createRepo("api")];
  writeFiles(api, { "draft.txt": "draft" });
  const { bridge, engine, createTask } = await hostWithSet([app, api]);
  const task = await createTask("isolated", " Add Cart ");
  const branch = `oru/add-cart-${task.id.slice(3)}`;

  expect(task).toMatchObject({ name: "Add Cart", kind: "repoSet", path: task.workPaths[0] });
  expect(task.workPaths.map((path) => basename(path))).toEqual([`app-${task.id}-app`, `api-${task.id}-api`]);
  expect(task.workPaths.map((path) => git(path, "branch", "--show-current"))).toEqual([branch, branch]);
  expect(task.repos.map((repo) => repo.sourceWasDirty)).toEqual([undefined, true]);
  expect(await bridge.workspace.getActive()).toBeNull();

  const { argv, cwd, env } = engine.processes()[0]!;
  expect([cwd, env.ORU_DESKTOP_REPO_MAP_PATH]).toEqual([task.path, task.mapPath]);
  expect(argv.join(" ")).toMatch(/ -e \S+oru-desktop-repo-set\.js /);
  expect(engine.sent("extension_error")).toEqual([]);
  expect(readJson(task.mapPath)).toEqual({
    version: 1,
    setName: "Shop",
    mode: "isolated",
    repos: [
      { name: "app", role: "main", workPath: task.workPaths[0], branch, trusted: false },
      { name: "api", role: "linked", workPath: task.workPaths[1], branch, trusted: false },
    ],
  });

  writeFiles(task.workPaths[1]!, { "work.txt": "work" });
  expect(await bridge.workspace.remove(task.id)).toEqual({
    worktreeRemoved: true,
    preservedWorktreePaths: [task.workPaths[1]],
  });
  expect([...task.workPaths, task.mapPath].map(existsSync)).toEqual([false, true, false]);
  expect(branchesOf(app)).toContain(branch);
});

test("closing a task keeps the checkout with a file that git ignores", async () => {
  const [app, api] = [createRepo("app"), createRepo("api", { ".gitignore": ".env\n" })];
  const { bridge, createTask } = await hostWithSet([app, api]);
  const task = await createTask("isolated");
  writeFiles(task.workPaths[1]!, { ".env": "KEY=1" });
  expect(await bridge.workspace.remove(task.id)).toEqual({
    worktreeRemoved: true,
    preservedWorktreePaths: [task.workPaths[1]],
  });
  expect(readFileSync(join(task.workPaths[1]!, ".env"), "utf8")).toBe("KEY=1");
});

test("when one checkout fails, no repository keeps a trace of the task", async () => {
  const repos = [createRepo("app"), createRepo("api"), createRepo("web")];
  addHook(repos[2]!, "post-checkout", "exit 1");
  const { bridge, createTask } = await hostWithSet(repos);
  await expect(createTask("isolated")).rejects.toThrow(
    'Could not prepare "web" for the task. No repository was changed. git worktree add',
  );
  for (const repo of repos) {
    expect(branchesOf(repo)).toEqual(["main"]);
    expect(git(repo, "worktree", "list").split("\n")).toHaveLength(1);
  }
  expect(await bridge.workspace.list()).toEqual([]);
});

test("a failed task also takes back the branch of a member that is itself a worktree", async () => {
  const [app, api, side] = [createRepo("app"), createRepo("api"), tempDir("side")];
  git(app, "worktree", "add", "-b", "side", side);
  commitFiles(side, { "ahead.txt": "of main" });
  addHook(api, "post-checkout", "exit 1");
  const { createTask } = await hostWithSet([side, api]);
  await expect(createTask("isolated")).rejects.toThrow("No repository was changed");
  expect(branchesOf(app)).toEqual(["main", "side"]);
});

test("two submodules of one project are two repositories, and their worktrees go with the task", async () => {
  const project = createRepo("project");
  const modules = ["app", "api"].map((name) => {
    git(project, "-c", "protocol.file.allow=always", "submodule", "add", createRepo(name), name);
    return join(project, name);
  });
  const { bridge, createTask } = await hostWithSet(modules);
  const task = await createTask("isolated");
  expect(await bridge.workspace.remove(task.id)).toEqual({ worktreeRemoved: true });
  expect(task.workPaths.some(existsSync)).toBe(false);
  expect(modules.map((path) => existsSync(join(path, "README.md")))).toEqual([true, true]);
});

test("repositories added while their tab closes leave nothing behind", async () => {
  const [early, late, marks] = [createRepo("early"), createRepo("late"), tempDir()];
  addHook(early, "post-checkout", `cd ${marks}; touch waiting; until [ -e go ]; do sleep 0.02; done`);
  const { bridge, workspaceManager, createTask } = await hostWithSet([createRepo("app"), createRepo("api")]);
  const task = await createTask("isolated");
  const underWay = bridge.linkedTask.addRepo(task.id, early);
  await expect.poll(() => existsSync(join(marks, "waiting"))).toBe(true);

  const removal = bridge.workspace.remove(task.id);
  await expect.poll(() => workspaceManager.files.getFileService(task.id)).toBeFalsy();
  const outcomes = Promise.allSettled([underWay, removal, bridge.linkedTask.addRepo(task.id, late)]);
  writeFiles(marks, { go: "" });
  expect(await outcomes).toMatchObject([
    { status: "fulfilled" },
    { value: { worktreeRemoved: true } },
    { reason: { message: `Workspace not found: ${task.id}` } },
  ]);
  for (const repo of [early, late]) expect(git(repo, "worktree", "list").split("\n")).toHaveLength(1);
  expect(existsSync(task.mapPath)).toBe(false);
});

test("repositories whose names have no Latin letters get folders of their own", async () => {
  const { bridge, createTask } = await hostWithSet([createRepo("前端"), createRepo("后端")]);
  const { id } = await createTask("isolated");
  const { linkedTask } = await bridge.linkedTask.addRepo(id, createRepo("文档"));
  const paths = linkedTask!.repos.map(({ workPath }) => workPath);
  expect(paths.map((path) => basename(path))).toEqual(["", "-2", "-3"].map((end) => `tab-${id}-tab${end}`));
  expect(paths.every((path) => existsSync(join(path, "README.md")))).toBe(true);
});

test("a task in place leaves git alone, and the session of a tab that has its folder open", async () => {
  const [app, api] = [createRepo("app"), createRepo("api")];
  git(api, "switch", "--detach");
  const { bridge, engine, workspaceManager, createTask } = await hostWithSet([app, api]);
  const open = engine.pastSession({ cwd: app, messages: ["Hi", "Hello"] });
  await bridge.workspace.startOru((await bridge.workspace.create("App", app)).id);
  expect(workspaceManager.tabs.active?.snapshot()?.sessionPath).toBe(open);

  const task = await createTask("inPlace");
  expect(task.repos).toMatchObject([
    { workPath: app, branch: "main", managed: false },
    { workPath: api, branch: null, managed: false },
  ]);
  expect(task.runtime()).toMatchObject({ status: "running", activity: null });
  expect(engine.processes()[1]?.argv).not.toContain("--continue");
  await expect(bridge.workspace.changePath(task.id, api)).rejects.toThrow(
    "A linked task tab keeps the folders",
  );
  expect(await bridge.workspace.remove(task.id)).toEqual({ worktreeRemoved: false });
  expect(branchesOf(app)).toEqual(["main"]);
});

test("after a restart, a task in place and the project's own tab don't ask for the same session", async () => {
  const app = createRepo("app");
  const { bridge, engine, createTask } = await hostWithSet([app, createRepo("api")]);
  const older = engine.pastSession({ cwd: app, messages: ["Older"], time: Date.now() - 60_000 });
  const latest = engine.pastSession({ cwd: app, messages: ["Latest"] });
  const project = await bridge.workspace.create("App", app);
  const task = await createTask("inPlace");

  const { session, workspace } = (await startHost()).bridge;
  for (const [{ id }, expected] of [
    [project, latest],
    [task, older],
  ] as const) {
    await workspace.setActive(id);
    expect(await session.resumeTarget(app)).toBe(expected);
    expect(await session.switch(expected, app)).toMatchObject({ workspaceId: id, sessionPath: expected });
  }

  // The project is active again, though the task was last chosen later.
  const other = await workspace.create("Other", createRepo("other"));
  await workspace.setActive(other.id);
  await workspace.remove(other.id);
  expect(await workspace.getActive()).toMatchObject({ id: project.id });
  expect(await session.resumeTarget(app)).toBe(latest);
});

test("an added repository gets a free name and reaches the map; one already in the task is refused", async () => {
  const [app, api, second] = [createRepo("app"), createRepo("api"), createRepo("API")];
  const { bridge, createTask } = await hostWithSet([app, api]);
  const task = await createTask("isolated");
  await workspaceTrustStore.trust(task.path);

  const outcomes = await Promise.allSettled(
    [second, second].map((path) => bridge.linkedTask.addRepo(task.id, path)),
  );
  expect(outcomes).toMatchObject([
    { status: "fulfilled" },
    { reason: { message: `This repository is already in the task: ${second}` } },
  ]);
  await expect(bridge.linkedTask.addRepo(task.id, task.path)).rejects.toThrow("already in the task");
  expect(readJson(task.mapPath).repos).toMatchObject([
    { name: "app", trusted: true },
    { name: "api" },
    { name: "API-2", role: "linked", branch: task.repos[0]?.branch, trusted: false },
  ]);
  expect((await bridge.repoSets.list())[0]?.members).toHaveLength(2);
});

test("the panels follow the focus, and each repository has its status row", async () => {
  const { bridge, workspaceManager, createTask } = await hostWithSet(
    ["app", "api", "web"].map((name) => createRepo(name)),
  );
  const task = await createTask("isolated");
  const [, api, web] = task.workPaths;
  writeFiles(api!, { "README.md": "changed", "new.txt": "new" });
  rmSync(web!, { recursive: true });
  await bridge.workspace.setActive(task.id);
  const onChange = vi.fn();
  bridge.onFileChange(onChange);

  await bridge.linkedTask.focusRepo(task.id, "app");
  await bridge.linkedTask.focusRepo(task.id, "api");
  await expect(bridge.linkedTask.focusRepo(task.id, "x")).rejects.toThrow('"x" is not in this task.');
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ changeType: "change", relativePath: "." });
  expect(workspaceManager.getActivePanelRoot()).toBe(api);
  expect(await bridge.files.read("new.txt")).toBe("new");

  const branch = task.repos[0]?.branch;
  expect(await bridge.linkedTask.status(task.id)).toMatchObject([
    { name: "app", branch, exists: true, focused: false, changedFiles: 0 },
    { name: "api", branch, exists: true, focused: true, changedFiles: 2, newFiles: ["new.txt"] },
    { name: "web", branch, exists: false, focused: false, pullRequestUrl: null },
  ]);

  const hasSomething = async () => hasSomethingToShip(await bridge.linkedTask.status(task.id));
  expect(await hasSomething()).toBe(true);
  git(api!, "stash", "--include-untracked");
  expect(await hasSomething()).toBe(false);
  commitFiles(api!, { "new.txt": "new" }, "Committed, but not shipped");
  expect(await hasSomething()).toBe(true);
});
