// A second repository, and a saved set of both from which a linked task can start.
import { execFileSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { publishRepository } from "./git-hosting.mjs";

const GUIDE =
  "# Fairshare guide\n\nWrite a trip's expenses into one file, and Fairshare tells who owes whom.\n";

export function createRepoSet(project, dataDir, env) {
  // A sibling of the project: `projects/fairshare` gives `projects/fairshare-guide`. The plain
  // `mkdirSync` needs the parent folder to exist and throws if the guide is already there.
  const guide = `${project}-guide`;
  mkdirSync(guide);
  writeFileSync(join(guide, "README.md"), GUIDE);
  const git = (...args) => execFileSync("git", args, { cwd: guide, env: { ...process.env, ...env } });
  git("init", "--quiet", "--initial-branch=main");
  git("add", ".");
  git("commit", "--quiet", "--message", "Start the guide");
  publishRepository(git, env, "fairshare-guide");

  // Read once, so that the id and both times agree.
  const now = Date.now();
  const members = [
    { name: "fairshare", sourcePath: project, role: "main" },
    { name: "guide", sourcePath: guide, role: "linked" },
  ];
  const set = {
    id: `rs-${now}-sample`,
    name: "Fairshare and its guide",
    members,
    createdAt: now,
    updatedAt: now,
  };
  // Writes the whole file, so this set becomes its only one. `dataDir` must exist by now.
  writeFileSync(join(dataDir, "repo-sets.json"), JSON.stringify({ version: 1, sets: [set] }, null, 2));
}
