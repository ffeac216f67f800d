/*
 * Edits one page while git switches the project's branch underneath it, and checks that notes stay
 * with their branch. Main and topic share "Ferry." and then go apart, with a commit after each
 * save so that git can switch. A draft begun on one branch is then saved on the other, which must
 * not overwrite what is there.
 */
import { createRepo, git } from "@test/support/git";
import { expect, test } from "vitest";
import { openPages } from "./open-pages";

test("each branch of a project keeps its own notes, though they were switched under an open page", async () => {
  const repo = createRepo();
  const { page, editor, button, status, stored, addPage, pageErrors } = await openPages({ workspace: repo });
  // Moves to the end first, so texts add up: "Ferry." and " Main." give "Ferry. Main."
  async function write(text: string) {
    await editor.press("Control+End");
    await page.keyboard.type(text);
    await page.keyboard.press("Control+s");
  }
  async function saveAndCommit(text: string) {
    await write(text);
    await status("Saved in this workspace");
    git(repo, "add", ".");
    git(repo, "commit", "-m", text);
  }
  const conflict = page.getByText("A newer version has been saved.");
  const shown = async () => (await editor.innerText()).replaceAll(/\s+/g, " ").trim();

  await addPage("Azores");
  await saveAndCommit("Ferry.");
  git(repo, "branch", "topic");
  await saveAndCommit(" Main.");
  git(repo, "switch", "topic");
  await expect.poll(shown).toBe("Ferry.");
  await saveAndCommit(" Topic.");
  git(repo, "switch", "main");
  await expect.poll(shown).toBe("Ferry. Main.");

  // Before the page has been read anew.
  git(repo, "switch", "topic");
  // The editor still shows main's text while the files are already topic's, so this save must be
  // refused.
  await write(" Mine.");
  await page.getByText("The saved version changed. Your draft is retained.").waitFor();
  await button("Try again").click();
  await conflict.waitFor();
  // Trying again must not have put the draft over topic's own text.
  expect((await stored("Azores")).body).toContain("Topic.");
  git(repo, "switch", "main");
  // Back on main, the draft fits the saved version again, so " Yours." follows " Mine." in one
  // save.
  await conflict.waitFor({ state: "detached" });
  await saveAndCommit(" Yours.");
  expect((await stored("Azores")).body).toContain("Main. Mine. Yours.");
  expect(pageErrors).toEqual([]);
});
