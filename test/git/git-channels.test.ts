import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { installEngine } from "@test/support/engine";
import { commitFiles, createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { startHost } from "@test/support/host";
import { freshHome } from "@test/support/sandbox";
import { beforeEach, expect, test, vi } from "vitest";

beforeEach(() => void freshHome());

async function hostOn(repo: string) {
  const host = await startHost();
  const { id } = await host.bridge.workspace.create("Project", repo);
  await host.bridge.workspace.setActive(id);
  return { ...host, id };
}

test("from a new branch to its pull request", async () => {
  const github = fakeGitHub();
  const repo = createRepo("road");
  github.publish(repo);
  const { bridge, id } = await hostOn(repo);
  const onChange = vi.fn();
  bridge.onFileChange(onChange);

  expect(await bridge.git.createBranch(id, "topic")).toMatchObject({ ok: true, status: { branch: "topic" } });
  await expect.poll(() => onChange).toHaveBeenCalledWith({ changeType: "change", relativePath: "." });
  writeFiles(repo, { "new.txt": "new" });
  expect(await bridge.git.switchBranch(id, "main")).toEqual({
    ok: false,
    error: expect.stringContaining("Commit or discard"),
  });

  await bridge.git.commit({ message: "Add", paths: ["new.txt"], newFiles: ["new.txt"] });
  await bridge.git.push();
  const { url } = await bridge.git.createPullRequest({ title: "Add", body: "" });
  expect((await bridge.git.status()).openPullRequest).toEqual({ number: 1, url });
  expect(await bridge.git.localBranches()).toEqual(["main", "topic"]);
});

test("commits that only a detached HEAD holds are left behind when the user says so, and not before", async () => {
  const repo = createRepo();
  const { bridge, id } = await hostOn(repo);
  git(repo, "switch", "--detach");
  expect(await bridge.git.switchBranch(id, "main")).toMatchObject({ ok: true });

  git(repo, "switch", "--detach");
  for (const name of ["one", "two"]) commitFiles(repo, { [name]: name });
  const stranded = git(repo, "rev-parse", "HEAD");
  expect(await bridge.git.switchBranch(id, "main")).toEqual({
    ok: false,
    error: expect.stringContaining("2 commits are on no branch"),
    leavesCommits: true,
  });
  expect(git(repo, "rev-parse", "HEAD")).toBe(stranded);
  expect(await bridge.git.switchBranch(id, "main", true)).toMatchObject({ ok: true });

  git(repo, "switch", "--detach", stranded);
  await bridge.git.createBranch(id, "kept");
  git(repo, "switch", "--detach");
  expect(await bridge.git.switchBranch(id, "main")).toMatchObject({ ok: true });
});

test("committed pages that are open hold up no switch of branches, and keep no closed tab's checkout", async () => {
  const repo = createRepo();
  const { bridge, id } = await hostOn(repo);
  const openPages = (folder: string) => new WorkspaceContentService("w", folder);
  git(repo, "switch", "--create", "topic");
  const pages = openPages(repo);
  pages.command({ type: "initialize", starter: "blank" });
  git(repo, "add", ".");
  git(repo, "commit", "-m", "Add pages");

  const tab = await bridge.workspace.createTab({ startOru: false });
  expect(openPages(tab.path).snapshot().pages).toHaveLength(1);
  expect(await bridge.workspace.remove(tab.id)).toEqual({ worktreeRemoved: true });

  expect(await bridge.git.switchBranch(id, "main")).toMatchObject({ ok: true });
  pages.close();
  openPages(repo).command({ type: "initialize", starter: "travel" });
  expect(openPages(repo).snapshot().starter).toBe("travel");
});

test("calls for no workspace, for another one, or with bad arguments are refused", async () => {
  const { bridge, invoke } = await startHost();
  await expect(bridge.git.status()).rejects.toThrow("No active workspace");
  expect(await bridge.git.switchBranch("ws-other", "main")).toEqual({
    ok: false,
    error: "The active workspace changed. The Git operation was stopped.",
  });
  await expect(invoke("git:create-branch", ["ws", 1])).rejects.toThrow(
    "workspaceId and name must be strings",
  );
  await expect(bridge.git.commit({ message: "m", newFiles: [] })).rejects.toThrow(
    "newFiles a string array with paths",
  );
  await expect(invoke("git:conveyor-create-pr", [{ title: "", body: "", draft: "yes" }])).rejects.toThrow(
    "optional draft flag",
  );
});

test("while an agent works, its files are neither switched nor discarded; a branch may still be made", async () => {
  installEngine({ turns: [{ steps: [{ hold: "end" }] }] });
  const repo = createRepo();
  const { bridge, id, workspaceManager } = await hostOn(repo);
  await bridge.oru.start();
  await bridge.commands.prompt("Work");
  await expect
    .poll(() => workspaceManager.tabs.getSessionRuntimes(id))
    .toMatchObject([{ activity: "working" }]);

  expect(await bridge.git.createBranch(id, "topic")).toMatchObject({ ok: true });
  expect(await bridge.git.switchBranch(id, "main")).toEqual({
    ok: false,
    error: expect.stringContaining("Wait for all agents"),
  });
  writeFiles(repo, { "new.txt": "new\n" });
  await expect(bridge.files.discardDiff(id, [await bridge.files.getDiff()])).rejects.toThrow(
    "Wait for all agents",
  );
  expect(git(repo, "status", "--short", "--branch")).toBe("## topic\n?? new.txt");
});
