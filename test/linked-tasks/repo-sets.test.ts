/*
 * Drives saved sets of repositories through the bridge of a started host: which drafts are
 * refused, what a saved set looks like in memory and in its JSON file, and how that file copes
 * with overlapping changes and damage. The repositories, the worktree and the plain folder are
 * made once and shared, while a fresh home before each test gives it a file of its own. Calling
 * openSets again starts another host on the same home, so it shows what reached the disk.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { RepoRole, RepoSetMember } from "@shared/workspaces/repo-set";
import { createRepo, git } from "@test/support/git";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { beforeEach, expect, test } from "vitest";

const app = createRepo("app");
const api = createRepo("api");
const inApp = join(app, "src");
const appWorktree = tempDir();
const plain = tempDir();
mkdirSync(inApp);
// The worktree has a top folder of its own but shares the repository of app, so comparing folders
// alone wouldn't expose it as a second checkout.
git(app, "worktree", "add", appWorktree, "-b", "other");

const member = (name: string, sourcePath: string, role: RepoRole = "linked") => ({ name, sourcePath, role });
const main = member("App", app, "main");
const members = [main, member("Api", api)];
const openSets = async () => (await startHost()).bridge.repoSets;

let file: string;
beforeEach(() => {
  file = join(freshHome().dataDir, "repo-sets.json");
});

test.each<[string, RepoSetMember[], string]>([
  [" ", [], "Give the set a name."],
  ["Set", [main], "Add at least 2 repositories."],
  ["Set", [member("App", app), member(" ", api)], "Give each repository a name."],
  ["Set", [main, member(" app", api)], 'Two repositories are named "app". Give each one its own name.'],
  ["Set", [main, member("Api", api, "main")], "Select one main repository."],
  ["Set", [main, member("Twin", `${app}/`)], `This folder is in the set two times: ${app}/`],
  [
    "Set",
    [main, member("Src", inApp)],
    '"Src" is a second checkout of a repository that is already in the set.',
  ],
  ["Set", [main, member("Tree", appWorktree)], '"Tree" is a second checkout'],
  ["Set", [main, member("Gone", "/no/such")], "This folder does not exist: /no/such"],
  ["Set", [main, member("Plain", plain)], `This folder is not in a git repository: ${plain}`],
])("a draft that breaks a rule is refused (%#)", async (name, draftMembers, message) => {
  const sets = await openSets();
  // toThrow looks for the text anywhere in the message, which is why a row may give only its
  // beginning, as the one for "Tree" does.
  await expect(sets.save({ name, members: draftMembers })).rejects.toThrow(message);
  expect(await sets.list()).toEqual([]);
});

test("sets hold checkout tops, keep their place in the file and are listed by name", async () => {
  const sets = await openSets();
  expect(await sets.inspectFolder(inApp)).toEqual({ path: app, name: "app" });
  const shop = await sets.save({
    name: " Shop ",
    members: [member(" App", inApp, "main"), member("Api", api)],
  });
  // The draft had spaces around its names and pointed at app/src, yet it must equal members, with
  // trimmed names and the checkout's top folder.
  expect(shop).toMatchObject({ id: expect.stringMatching(/^rs-\d+-[0-9a-z]{6}$/), name: "Shop", members });
  const blog = await sets.save({ name: "blog", members });
  const store = await sets.save({ id: shop.id, name: "Store", members });
  expect(store).toMatchObject({ id: shop.id, createdAt: shop.createdAt });
  // Saving under an existing id replaces the entry where it stands, so store stays ahead of blog
  // here. The list sorts without regard to case: by character codes "Store" would come before
  // "blog".
  expect(JSON.parse(readFileSync(file, "utf8"))).toEqual({ version: 1, sets: [store, blog] });
  expect(await (await openSets()).list()).toEqual([blog, store]);

  await sets.delete(shop.id);
  await expect(sets.save(store)).rejects.toThrow("This repo set no longer exists.");
});

test("overlapping changes all arrive", async () => {
  const old = await (await openSets()).save({ name: "Old", members });
  const sets = await openSets();
  // The four changes start without waiting for one another. If one of them worked from a stale
  // copy of the sets, its write would undo another's, which the fresh host below would reveal.
  await Promise.all([sets.delete(old.id), ...["A", "B", "C"].map((name) => sets.save({ name, members }))]);
  expect((await (await openSets()).list()).map(({ name }) => name)).toEqual(["A", "B", "C"]);
});

test("a damaged file gives way to its backup, whose malformed entries are dropped", async () => {
  const good = { id: "rs-1", name: "Good", members, createdAt: 1, updatedAt: 1 };
  const backup = JSON.stringify({ sets: [{ id: 1 }, good] });
  writeFileSync(file, "{");
  writeFileSync(`${file}.bak`, backup);
  const sets = await openSets();
  expect(await sets.list()).toEqual([good]);
  // An unknown id changes nothing and must leave the backup as it is, down to the malformed entry
  // that the list dropped.
  await sets.delete("rs-none");
  expect(readFileSync(`${file}.bak`, "utf8")).toBe(backup);
});
