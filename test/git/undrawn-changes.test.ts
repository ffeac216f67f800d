/*
 * Checks how a status read through FileService is turned into a list of conflicted paths and into
 * the reason given for an empty diff. Each test leads one repository through several states and
 * reads the status anew after each, since an earlier one doesn't follow later changes.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import { FileService } from "@main/files/file-service";
import { conflictedPaths, emptyDiffReason } from "@renderer/git/diff/undrawn-changes";
import { commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { expect, test } from "vitest";

const statusOf = (repo: string) => new FileService(repo).getGitStatus();

test("each way to be in conflict names the file", async () => {
  const repo = createRepo("repo", { "both.txt": "1\n", "gone.txt": "1\n" });
  git(repo, "switch", "--create", "other");
  commitFiles(repo, { "both.txt": "2\n", "gone.txt": "2\n", "new.txt": "2\n" });
  git(repo, "switch", "main");
  rmSync(join(repo, "gone.txt"));
  git(repo, "add", "--all");
  commitFiles(repo, { "both.txt": "3\n", "new.txt": "3\n" });
  // Three kinds of conflict meet here: both.txt changed on both sides, gone.txt deleted on one and
  // changed on the other, new.txt added on both with different text.
  expect(() => git(repo, "merge", "other")).toThrow();

  const status = await statusOf(repo);
  expect(conflictedPaths(status).sort()).toEqual(["both.txt", "gone.txt", "new.txt"]);
  expect(emptyDiffReason(status, "")).toBe("diff.onlyConflicts");
  writeFiles(repo, { "merged.txt": "2\n" });
  git(repo, "add", "merged.txt");
  expect(emptyDiffReason(await statusOf(repo), "")).toBe("diff.othersStaged");
});

test("an empty diff is called clean only when git has nothing to report", async () => {
  const repo = createRepo("repo", { "app/a.txt": "1\n", "lib/b.txt": "1\n" });
  expect(emptyDiffReason(await statusOf(repo), "")).toBe("diff.workingTreeClean");
  writeFiles(repo, { "lib/b.txt": "2\n" });
  expect(emptyDiffReason(await statusOf(repo), "app/")).toBe("diff.changesElsewhere");
  git(repo, "add", ".");
  expect(emptyDiffReason(await statusOf(repo), "")).toBe("diff.allStaged");
  // Git lists a repository inside the folder as the single entry `inner/` without naming its
  // files, so there is a change but nothing to draw.
  git(repo, "init", "inner");
  writeFiles(repo, { "inner/c.txt": "1\n" });
  expect(emptyDiffReason(await statusOf(repo), "")).toBe("diff.notDrawn");
});
