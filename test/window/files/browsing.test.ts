/*
 * Drives the file tree and the workspace search in the running window, on folders made on disk
 * beforehand. `openFiles` supplies the page and the helpers, and results are read back from tree
 * rows, dialog options and the editor's text. Steps build on each other within a test: a key press
 * acts on whatever the step before it left focused, so they can't be reordered.
 */
import { renameSync } from "node:fs";
import { join } from "node:path";
import { createRepo, git, writeFiles } from "@test/support/git";
import { expectAccessible, expectFocus, folderWith } from "@test/window/composer/open-chat";
import { expect, test } from "vitest";
import { openFiles } from "./open-files";

test("the tree of a package in a monorepo shows its badges, follows the disk, and works by keyboard", async () => {
  // The project is `app`, below the repository's root. The root has a `src/c.ts` too, so a status
  // matched against the wrong root would miss the `U` of `app/src/c.ts`. Plain objects inherit a
  // property called `constructor`, and that row must still get no badge.
  const repo = createRepo("mono", {
    "app/src/deep/a.ts": "a\n",
    "app/src/b.ts": "b\n",
    "app/constructor": "",
    "src/c.ts": "",
  });
  writeFiles(repo, { "app/src/b.ts": "changed\n", "app/staged.ts": "", "app/src/c.ts": "" });
  git(repo, "add", "app/staged.ts");
  const project = join(repo, "app");
  const { page, row, press, editor, pageErrors } = await openFiles(project);
  const rows = () => page.getByRole("treeitem").allTextContents();

  await expect.poll(rows).toEqual(["src", "deep", "b.tsM", "c.tsU", "constructor", "staged.tsA"]);
  await page.getByRole("heading", { name: "main" }).waitFor();
  await row("src").focus();
  // From `src` down to `deep`; the first right arrow unfolds it, the second steps to `a.ts`, and
  // Enter opens that.
  await press("ArrowDown", "ArrowRight", "ArrowRight", "Enter");
  await expect.poll(() => editor.textContent()).toBe("a");
  expect(await row("a.ts").getAttribute("aria-current")).toBe("page");
  await expectAccessible(page);

  writeFiles(project, { "src/deep/new.ts": "", "src/deep/under/it/last.ts": "" });
  await row("new.ts").waitFor();
  await press("ArrowLeft");
  await expectFocus(row("deep"));
  await press("Home", "ArrowLeft");
  await expect.poll(rows).toEqual(["src", "constructor", "staged.tsA"]);

  const refocus = () => page.evaluate(() => dispatchEvent(new Event("focus")));
  renameSync(project, `${project}-moved`);
  await refocus();
  await page.getByText("Folder not found").waitFor();
  renameSync(`${project}-moved`, project);
  await refocus();
  for (const folder of ["deep", "under", "it"]) await row(folder).click();
  await row("last.ts").waitFor();
  expect(pageErrors).toEqual([]);
});

test("the search finds by name and by content, and asks before it replaces unsaved edits", async () => {
  const project = folderWith({ "src/deposit.ts": "one\n  the city tax\n", "notes.txt": "note" });
  const { page, button, press, editor, question } = await openFiles(project);
  const dialog = page.getByRole("dialog", { name: "Search workspace" });

  await press("Control+Shift+F");
  await dialog.getByText("Type to search...").waitFor();
  // The click lands away from the search field, yet what is typed next must still reach it.
  await page.mouse.click(5, 400);
  await page.keyboard.type("NOTES");
  await dialog.getByRole("option", { name: "notes.txt" }).waitFor();
  await press("Enter");
  await dialog.waitFor({ state: "hidden" });
  await editor.click();
  await page.keyboard.type("!");

  await press("Control+Shift+F");
  await button("FILES").click();
  await page.keyboard.type("city");
  // The line is listed without the two spaces that indent it in the file.
  const found = dialog.getByRole("option", { name: "src/deposit.ts Line 2: the city tax" });
  await found.waitFor();
  await expectAccessible(page);
  await found.click();
  await question.getByText("Discard unsaved changes to notes.txt?").waitFor();
  // Escape closes just the question; the search below it has to stay for the next step.
  await press("Escape");
  await question.waitFor({ state: "hidden" });
  await dialog.getByRole("combobox").fill("nowhere");
  await dialog.getByText("No results found").waitFor();
  await press("Escape");
  await expect.poll(() => editor.textContent()).toBe("note!");

  await press("Control+Shift+F");
  expect(await dialog.getByPlaceholder("Search file contents...").inputValue()).toBe("");
});

test("Enter right after the last letter opens the file that was typed, not one that it ruled out", async () => {
  const project = folderWith({ "menu.txt": "newest", "menu-oldest.txt": "oldest" });
  const { page, press, editor } = await openFiles(project);
  const dialog = page.getByRole("dialog");
  const cases = [
    ["Control+Shift+K", "-oldest", "oldest"],
    ["Control+Shift+F", ".txt", "newest"],
  ] as const;
  // "menu" fits both files and the rest rules one out: "menu-oldest" drops `menu.txt`, "menu.txt"
  // drops the other. Waiting for new results before Enter would hide a stale choice.
  for (const [key, more, text] of cases) {
    await press(key);
    await dialog.getByRole("combobox").waitFor();
    await page.keyboard.type("menu");
    await dialog.getByRole("option", { name: "menu.txt" }).waitFor();
    await page.keyboard.type(more);
    await press("Enter");
    await expect.poll(() => editor.textContent()).toBe(text);
  }
});
