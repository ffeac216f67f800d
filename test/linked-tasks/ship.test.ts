/*
 * Ships linked tasks from git repositories to a fake GitHub and checks the outcome per repository,
 * the commits that arrive and the pull requests that result. Many tests start with setUp, which
 * publishes the repositories, saves them as a set and creates a task; its edit changes work
 * folders and its ship sends a request over the bridge. Ship results put the main repository last,
 * whereas sources, remotes, task.repos and workPaths have it first, so an index into one doesn't
 * fit the other.
 */
import { randomUUID } from "node:crypto";
import { rmSync } from "node:fs";
import { basename, join } from "node:path";
import { withLinkedPullRequests } from "@main/linked-tasks/linked-pull-requests";
import type { ShipRequest } from "@shared/linked-tasks/ship";
import type { LinkedTaskMode } from "@shared/workspaces/linked-task";
import { addHook, commitFiles, createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { expect, test } from "vitest";
import { hostWithSet } from "./task-fixture";

const START = "<!-- oru-desktop:linked-pull-requests -->";
const END = "<!-- /oru-desktop:linked-pull-requests -->";
const section = (...lines: string[]) => [START, "### Linked pull requests", ...lines, END].join("\n");

async function setUp(mode: LinkedTaskMode, names = ["app", "api"]) {
  const github = fakeGitHub();
  // A random owner keeps the repository names and pull request URLs of one test apart from those
  // of another.
  const owner = `acme-${randomUUID()}`;
  const sources = names.map((name) => createRepo(name));
  const remotes = sources.map((repo) => github.publish(repo, `${owner}/${basename(repo)}`));
  const host = await hostWithSet(sources);
  const task = await host.createTask(mode);
  return {
    ...host,
    github,
    task,
    sources,
    remotes,
    // Holds for the first pull request of a repository only; numbers count per repository, so a
    // later one ends in 2 or 3.
    urlOf: (name: string) => `https://github.com/${owner}/${name}/pull/1`,
    edit: (...paths: string[]) => {
      for (const path of paths) writeFiles(path, { "README.md": "Edited\n" });
    },
    // Without repos in the change, the request covers the whole set; an empty list ships nothing
    // but still brings the links up to date.
    async ship(change: Partial<ShipRequest> = {}) {
      const request = { message: "Add the cart", title: "Cart", body: "Why", newFiles: {}, ...change };
      return (await host.bridge.linkedTask.ship(task.id, request)).repos;
    },
  };
}

test("a ship commits, pushes and cross-links what changed, the main repository last, and only once", async () => {
  // Plain objects inherit a property called "constructor", so a repository of that name would trip
  // a lookup in newFiles that doesn't stick to own entries.
  const { github, task, remotes, urlOf, edit, ship } = await setUp("isolated", ["app", "api", "constructor"]);
  const [app, api] = task.workPaths;
  edit(app!, api!);
  writeFiles(api!, { "chosen.txt": "yes", "scratch.txt": "no" });

  // Untracked files go along only when newFiles names them under their repository: chosen.txt does
  // and scratch.txt stays behind. A named file that doesn't exist, like deleted.txt, doesn't fail
  // the ship.
  expect(await ship({ newFiles: { api: ["chosen.txt", "deleted.txt"] } })).toEqual([
    { name: "api", outcome: "shipped", pullRequestUrl: urlOf("api") },
    { name: "constructor", outcome: "unchanged", pullRequestUrl: null },
    { name: "app", outcome: "shipped", pullRequestUrl: urlOf("app") },
  ]);
  const branch = task.repos[0]!.branch!;
  expect(git(remotes[1]!, "show", "--name-only", "--format=%s", branch)).toBe(
    "Add the cart\n\nREADME.md\nchosen.txt",
  );
  expect(git(remotes[0]!, "log", "--format=%s", "main")).toBe("First commit");
  const pullRequests = github.pullRequests();
  // Each body links to the other pull request and not to itself, and the unchanged repository
  // isn't mentioned. The one of api is opened before app has a URL, so its body has to be edited
  // afterwards.
  expect(pullRequests).toMatchObject([
    { title: "Cart", headRefName: branch, base: "main", body: `Why\n\n${section(`- app: ${urlOf("app")}`)}` },
    { title: "Cart", headRefName: branch, base: "main", body: `Why\n\n${section(`- api: ${urlOf("api")}`)}` },
  ]);

  expect((await ship()).map(({ outcome }) => outcome)).toEqual(["unchanged", "unchanged", "unchanged"]);
  // The second ship must not touch the pull requests either, so their bodies don't gain another
  // section.
  expect(github.pullRequests()).toEqual(pullRequests);
});

test("a ship takes what the agent has staged and what it hasn't in one commit", async () => {
  const { task, edit, ship } = await setUp("isolated");
  const [app] = task.workPaths;
  // cart.txt is new and isn't named in newFiles; being staged is enough to take it along.
  // README.md is tracked and changed but not staged, and has to land in the same commit.
  writeFiles(app!, { "cart.txt": "new" });
  git(app!, "add", "cart.txt");
  edit(app!);
  expect((await ship()).at(-1)).toMatchObject({ name: "app", outcome: "shipped" });
  expect(git(app!, "show", "--name-only", "--format=%s")).toBe("Add the cart\n\nREADME.md\ncart.txt");
});

test("shipping again resumes at the step that failed", async () => {
  const { github, task, sources, urlOf, edit, ship } = await setUp("isolated");
  edit(...task.workPaths);
  addHook(sources[1]!, "pre-push", "echo Not today >&2; exit 1");
  // The two repositories stop at different steps: api is held by its hook and never gets to a pull
  // request, while app is pushed and fails when its pull request is created.
  github.failOn("pr create", "Rate limit");
  expect(await ship()).toMatchObject([
    { name: "api", outcome: "failed", failedStep: "push", error: expect.stringContaining("Not today") },
    {
      name: "app",
      outcome: "failed",
      failedStep: "pullRequest",
      error: expect.stringContaining("Rate limit"),
    },
  ]);

  rmSync(join(sources[1]!, ".git/hooks/pre-push"));
  github.recover();
  expect(await ship({ repos: ["app"] })).toEqual([
    { name: "app", outcome: "shipped", pullRequestUrl: urlOf("app") },
  ]);
  // Only api is asked for below, but its new pull request has to be linked from that of app. So
  // app is reported too, with "link" as the failed step and the URL it already has.
  github.failOn(`pr edit ${urlOf("app")}`, "Locked");
  expect(await ship({ repos: ["api"] })).toMatchObject([
    { name: "api", outcome: "shipped" },
    { name: "app", outcome: "failed", failedStep: "link", pullRequestUrl: urlOf("app") },
  ]);

  github.recover();
  // With nothing to ship, the link that failed before is still made up for, as both bodies now
  // have the section.
  expect(await ship({ repos: [] })).toEqual([]);
  expect(github.pullRequests().map(({ body }) => body.includes(START))).toEqual([true, true]);
  // Two commits are the first one and a single "Add the cart": the retries took up the existing
  // commit and made no other.
  expect(task.workPaths.map((path) => git(path, "rev-list", "--count", "HEAD"))).toEqual(["2", "2"]);
});

test("what was merged isn't shipped again, also once its branch is gone, but what is added or taken back is", async () => {
  const { bridge, github, task, remotes, urlOf, edit, ship } = await setUp("isolated");
  const [app, api] = task.workPaths;
  edit(app!, api!);
  await ship();
  // A squash puts one new commit on main that isn't among the branch's own, so ancestry can't tell
  // that the work was merged.
  github.squash(urlOf("api"));

  writeFiles(app!, { "README.md": "Remark mended\n" });
  // The merged pull request of api is no longer reported, while app's new edit goes to the one
  // that is still open.
  const again = [
    { name: "api", outcome: "unchanged", pullRequestUrl: null },
    { name: "app", outcome: "shipped", pullRequestUrl: urlOf("app") },
  ];
  expect(await ship()).toEqual(again);
  // Pruning drops the tracking ref of a branch that the remote no longer has, so the answer can't
  // depend on that ref.
  git(api!, "fetch", "--prune");
  expect((await ship())[0]).toEqual(again[0]);
  expect(github.pullRequests()).toHaveLength(2);

  // Three dots compare the branch with its merge base, as a pull request does. The expected
  // "-Edited +More" therefore means that the branch now builds on the merged main; from the old
  // base the removed line would be the original one.
  const asked = () => git(remotes[1]!, "diff", "--unified=0", `main...${task.repos[1]!.branch}`);
  writeFiles(api!, { "README.md": "More\n" });
  const [more] = await ship();
  expect(more).toMatchObject({ outcome: "shipped", pullRequestUrl: expect.stringMatching(/2$/) });
  expect(asked()).toMatch(/\n-Edited\n\+More$/);

  github.squash(more!.pullRequestUrl!);
  // The file returns to what the first pull request had merged. Comparing with anything ever
  // merged would find it known already, but main now says "More", so it counts as new work.
  writeFiles(api!, { "README.md": "Edited\n" });
  git(api!, "commit", "--all", "--message=Take back");
  await ship({ repos: [] });
  // Shipping no repositories must not mark the commit as shipped. Status keeps the order of the
  // set, so api is at 1 here and at 0 in the ship result below.
  expect((await bridge.linkedTask.status(task.id))[1]).toMatchObject({ unshipped: true });
  expect((await ship())[0]).toMatchObject({ pullRequestUrl: expect.stringMatching(/3$/) });
  expect(asked()).toMatch(/\n-More\n\+Edited$/);
});

test("only what the task has changed is shipped, not what a branch began with or was brought up to date with", async () => {
  const github = fakeGitHub();
  const owner = `acme-${randomUUID()}`;
  const list = (first: string, last: string) => ({ "list.txt": [first, 2, 3, 4, 5, last, ""].join("\n") });
  const sources = ["app", "pulled", "untouched", "merged", "rebased", "undone"].map((name) =>
    createRepo(name, list("1", "6")),
  );
  // own is the repository called "pulled", which has just an origin; the four forks have an
  // upstream as well.
  const [, own, ...forks] = sources;
  for (const repo of sources.slice(0, 2)) github.publish(repo, `${owner}/${basename(repo)}`);
  for (const fork of forks) {
    github.publish(fork, `${owner}/${basename(fork)}`);
    github.publish(fork, `${owner}-source/${basename(fork)}`, "upstream");
    // Committed after both remotes were published, so it exists only locally. The task's branches
    // begin with it, and it must not be shipped as work of the task.
    commitFiles(fork, list("1 of mine", "6"), "Not for anybody");
  }
  const { bridge, createTask } = await hostWithSet(sources);
  const task = await createTask("isolated");
  const [app, pulled, , merged, rebased, undone] = task.workPaths as [string, string, ...string[]];
  async function ship() {
    const request = { message: "Add the cart", title: "Cart", body: "", newFiles: {} };
    const { repos } = await bridge.linkedTask.ship(task.id, request);
    return repos.filter(({ outcome }) => outcome !== "unchanged").map(({ name, outcome }) => [name, outcome]);
  }

  // A colleague's change reaches main on the remote after the task was created, so the work
  // folders get it only by pulling.
  for (const repo of [own!, ...forks]) {
    const remote = repo === own ? "origin" : "upstream";
    git(repo, "switch", "--create", "colleague", `${remote}/main`);
    commitFiles(repo, list("1", "6 of a colleague"));
    git(repo, "push", remote, "colleague:main");
  }
  // Four ways to gain commits that aren't the task's work: taking over main as it is, a merge
  // commit, a rebase that gives the local commit a new hash, and a revert that takes the
  // unpublished commit back, which leaves the list as it was published. Neither unknown hashes nor
  // a longer history may count as something to ship.
  git(pulled, "pull", "origin", "main");
  git(merged!, "pull", "--no-rebase", "--no-edit", "upstream", "main");
  git(rebased!, "pull", "--rebase", "upstream", "main");
  git(undone!, "revert", "--no-edit", "HEAD");
  writeFiles(app, { "list.txt": "Edited\n" });
  expect(await ship()).toEqual([["app", "shipped"]]);

  github.squash(github.pullRequests()[0]!.url);
  // Bringing the squashed work back in adds a merge commit to the branch, yet its contents equal
  // main.
  git(app, "pull", "--no-rebase", "--no-edit", "origin", "main");
  expect(await ship()).toEqual([]);
  expect((await bridge.linkedTask.status(task.id)).filter(({ unshipped }) => unshipped)).toEqual([]);

  // The same repository does ship once the task edits it, so the earlier result wasn't a blanket
  // exclusion of merged branches.
  writeFiles(merged!, { "list.txt": "Edited\n" });
  expect(await ship()).toEqual([["merged", "shipped"]]);
});

test("work on the base branch, a detached head, a missing folder and a foreign remote are each reported", async () => {
  const { github, sources, edit, ship } = await setUp("inPlace", [
    "app",
    "clean",
    "detached",
    "gone",
    "foreign",
  ]);
  // In place, the task works in the source folders themselves, so changing those sets up the
  // cases.
  const [app, , detached, gone, foreign] = sources;
  git(detached!, "switch", "--detach");
  // On main the commit would already be refused, as it is for app; a branch of its own lets this
  // repository get as far as the pull request, where the local remote fails.
  git(foreign!, "switch", "--create", "feature");
  git(foreign!, "remote", "set-url", "origin", createRepo("elsewhere"));
  edit(app!, detached!, foreign!);
  rmSync(gone!, { recursive: true });

  expect(await ship()).toMatchObject([
    { name: "clean", outcome: "unchanged" },
    { name: "detached", failedStep: "commit", error: "Cannot commit from a detached HEAD" },
    { name: "gone", outcome: "missing" },
    { name: "foreign", failedStep: "pullRequest", error: expect.stringContaining("need a GitHub remote") },
    { name: "app", failedStep: "commit", error: expect.stringContaining("on the base branch main.") },
  ]);
  // The refusal comes before the commit, so the edit stays uncommitted on main.
  expect(git(app!, "rev-list", "--count", "HEAD")).toBe("1");
  expect(github.pullRequests()).toEqual([]);
});

test("in place, only what the agent commits goes out, also from a branch that was never pushed", async () => {
  const github = fakeGitHub();
  const owner = `acme-${randomUUID()}`;
  const sources = ["app", "untouched", "unpushed"].map((name) => createRepo(name));
  for (const repo of sources) {
    github.publish(repo, `${owner}/${basename(repo)}`);
    git(repo, "switch", "--create", "feature");
    // Only "untouched" has its branch on the remote. The commit that follows isn't pushed in any
    // of the three, so what counts as the task's work can't be read from the remote; it starts at
    // the commit the task found.
    if (repo === sources[1]) git(repo, "push", "--set-upstream", "origin", "feature");
    commitFiles(repo, { "old.txt": "" }, "Before the task");
  }
  const { bridge, createTask } = await hostWithSet(sources);
  const task = await createTask("inPlace");
  const unshipped = async () =>
    (await bridge.linkedTask.status(task.id)).filter((row) => row.unshipped).map(({ name }) => name);
  expect(await unshipped()).toEqual([]);

  commitFiles(sources[0]!, { "new.txt": "" });
  expect(await unshipped()).toEqual(["app"]);
  const { repos } = await bridge.linkedTask.ship(task.id, {
    message: "",
    title: "Cart",
    body: "",
    newFiles: {},
  });
  expect(repos.map(({ outcome }) => outcome)).toEqual(["unchanged", "unchanged", "shipped"]);
  expect(github.pullRequests()).toMatchObject([{ repo: `${owner}/app`, headRefName: "feature" }]);
});

test("nothing is shipped while the agent works", async () => {
  const { workspaceManager, task, ship } = await setUp("inPlace");
  // An agent that waits for an approval counts as working too. The whole call is rejected, without
  // outcomes per repository.
  workspaceManager.tabs.require(task.runtime().runtimeId).setActivity("needs-approval");
  await expect(ship()).rejects.toThrow("The agent is still working. Ship when it stops.");
});

// The old section is cut out and the new one goes to the end, with the text around it kept. In the
// last row the markers stand in the wrong order and enclose no section, so they stay as text.
test.each([
  ["", section("- a: url")],
  [`Before\n${section("- old: url")}\nAfter`, `Before\n\nAfter\n\n${section("- a: url")}`],
  [`${END} kept ${START}`, `${END} kept ${START}\n\n${section("- a: url")}`],
])("the linked section replaces only itself (%#)", (body, expected) => {
  expect(withLinkedPullRequests(body, [{ name: "a", url: "url" }])).toBe(expected);
});

test("a ship asked for during another waits for it, and finds nothing left to do", async () => {
  const { task, edit, ship } = await setUp("isolated");
  edit(task.workPaths[0]!);
  // Both start at once. Run side by side they would compete for the same commit and pull request;
  // "unchanged" shows that the second looked only after the first was done.
  const ships = await Promise.all([ship(), ship()]);
  expect(ships.map((repos) => repos.at(-1)!.outcome)).toEqual(["shipped", "unchanged"]);
});
