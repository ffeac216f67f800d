/*
 * Makes a merge conflict with git, opens the viewer on it, then resolves and stages the file from
 * outside and checks that the viewer's texts follow.
 */
import { commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { expect, test } from "vitest";
import { openChanges } from "./open-changes";

test("the viewer names the files in conflict, says when all changes are staged, and follows what is staged elsewhere", async () => {
  const repo = createRepo("repo", { "rates.txt": "1\n" });
  git(repo, "switch", "--create", "other");
  commitFiles(repo, { "rates.txt": "2\n" });
  git(repo, "switch", "main");
  commitFiles(repo, { "rates.txt": "3\n" });
  // Both branches changed the same line, so git stops with an error; the throw confirms the
  // conflict.
  expect(() => git(repo, "merge", "other")).toThrow();

  const { page, viewer, button, entry, tells } = await openChanges(repo);
  await tells("status", "1 file is in conflict");
  await viewer.getByText("Nothing has changed here but the files in conflict.").waitFor();
  await button("rates.txt").click();
  await page.getByText("<<<<<<< HEAD").first().waitFor();

  // Differs from the 3 in HEAD, so a staged change remains once the conflict is resolved.
  writeFiles(repo, { "rates.txt": "4\n" });
  git(repo, "add", ".");
  await page.keyboard.press("Control+g");
  await viewer.getByText("All changes are staged.").waitFor();

  // Empties the index but keeps the 4 on disk. From here no key is pressed, so the viewer has to
  // notice both changes by itself.
  git(repo, "reset");
  await entry("rates.txt").waitFor();
  git(repo, "add", ".");
  await viewer.getByText("All changes are staged.").waitFor();
});
