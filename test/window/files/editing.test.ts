/*
 * Exercises the editor against real files: typing, saving, undoing, and conflicts with changes
 * that others make on disk. Most steps act through keys or buttons and then poll `onDisk` or the
 * editor's text, because saving and following the disk finish some time after the action. The
 * tests write, rename and delete files directly to play the part of an agent working alongside.
 * Where the browser is killed, `showFiles` has to be called again for the new page, since the
 * earlier locators belong to the old one.
 */
import { readdirSync, readFileSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { App } from "@test/support/app";
import { createRepo, writeFiles } from "@test/support/git";
import { commandLineOf, descendantsOf } from "@test/support/processes";
import { expectAccessible, expectFocus, folderWith, openChat } from "@test/window/composer/open-chat";
import { expect, test } from "vitest";
import { openFiles, showFiles } from "./open-files";

test("a saved file keeps its line ends and byte order mark, and the gutter follows it", async () => {
  const repo = createRepo("repo", { "a.ts": "\uFEFFconst a = 1;\r\nconst b = 2;\r\n" });
  // The commit has `b = 2` and the disk has `b = 3`, which gives the gutter one modified line
  // before anything is typed.
  writeFiles(repo, { "a.ts": "\uFEFFconst a = 1;\r\nconst b = 3;\r\n" });
  const { page, open, editor, preview, button, press, onDisk, pageErrors } = await openFiles(repo);
  const marks = (kind: string) => preview.locator(`.cm-git-${kind}:visible`).count();

  await open("a.ts");
  await expect.poll(() => marks("modified")).toBe(1);
  await editor.locator(".syntax-keyword").first().waitFor();
  expect(await button("Save file").isDisabled()).toBe(true);
  await editor.click();
  await press("Control+End");
  await page.keyboard.type("// end\n");
  await press("Control+s");
  // The typed `\n` has to arrive as `\r\n`, like the other line ends of the file, with the byte
  // order mark still in front.
  await expect.poll(() => onDisk("a.ts")).toBe("\uFEFFconst a = 1;\r\nconst b = 3;\r\n// end\r\n");
  await expect.poll(() => marks("added")).toBe(1);

  // A new line is one also while words are offered that only resemble what was typed.
  await page.keyboard.type("export default cla");
  await preview.getByRole("option", { name: "class" }).waitFor();
  // CodeMirror's completion list ignores keys for a moment after it appears. Enter pressed at once
  // would make a new line in either case and prove nothing.
  await page.waitForTimeout(100);
  await page.keyboard.type("\n");
  await press("Control+s");
  await expect.poll(() => onDisk("a.ts")).toContain("// end\r\nexport default cla\r\n");

  // The button leaves the keyboard to the text.
  await page.keyboard.type("// 1");
  await button("Save file").click();
  await preview.getByText("saved", { exact: true }).waitFor();
  await page.keyboard.type("2");
  await editor.getByText("// 12").waitFor();

  // Tab indents and stays, and leads out after Escape, which closes what is being suggested before that.
  await press("Control+Home", "Tab");
  await page.keyboard.type("/**/");
  await press("Control+s");
  // Tab put two spaces at the very start and the comment followed them. The byte order mark still
  // comes first, as it is no part of the text that the caret moves through.
  await expect.poll(() => onDisk("a.ts")).toMatch(/^\uFEFF {2}\/\*\*\/const a/);
  const isFocused = () => editor.evaluate((element) => element.contains(document.activeElement));
  await press("Escape", "Escape", "Tab");
  expect(await isFocused()).toBe(false);
  await editor.click();

  // Keys that the editor has used are not the application's too.
  await press("Control+Home", "Control+Shift+K", "Control+f");
  await preview.getByRole("textbox", { name: "Find" }).waitFor();
  await preview.getByText("modified").waitFor();
  // Both keys have had their effect by now: "modified" shows that the first one changed the text,
  // and the Find field belongs to the second. Counting earlier could miss a dialog that was still
  // on its way. Elsewhere `Control+Shift+K` opens the application's search.
  expect(await page.locator("search, [role=dialog]").count()).toBe(0);
  await expectAccessible(page);
  await button("Revert changes").click();
  await editor.getByText("const a = 1;").waitFor();
  await preview.getByRole("textbox", { name: "Find" }).fill("end");
  // The field gets a backslash and an "n", not a line break. Replacing must take them literally,
  // so `// end` becomes `// a\nb` on a single line of the file.
  await preview.getByRole("textbox", { name: "Replace with" }).fill("a\\nb");
  await button("Replace all").click();
  await button("Save file").click();
  await expect.poll(() => onDisk("a.ts")).toContain("// a\\nb\r\n");
  await button("Close editor").click();
  await preview.waitFor({ state: "hidden" });
  expect(pageErrors).toEqual([]);
});

test("a Python file has the quotes that were typed, and no others", async () => {
  const { page, open, editor, press, onDisk } = await openFiles(folderWith({ "a.py": "" }));
  await open("a.py");
  await editor.click();
  // Covers triple quotes, empty strings and quotes nested in other quotes. A closing quote that
  // the editor adds by itself would show up as a surplus character, because the whole file is
  // compared.
  const typed = `"""Adds "a" and 'b'."""\nnothing = "" + ''\nempty = """"""\nwords = a.replace("'", f"'{b}'").split('"')\n`;
  await page.keyboard.type(typed);
  await press("Control+s");
  await expect.poll(() => onDisk("a.py")).toBe(typed);
});

test("saving asks before it replaces what the agent wrote, and a failed save loses nothing", async () => {
  const project = folderWith({ "src/a.txt": "first", "b.txt": "" });
  const { page, open, row, editor, preview, button, box, question, onDisk, press } = await openFiles(project);
  await open("a.txt");
  await editor.fill("mine");
  // Opening the file that is already open must neither ask nor reload: no question is answered
  // here, and "mine" is still there when it is saved further down.
  await open("a.txt");

  // The search stays open until a file is, and so keeps the keys.
  await box.click();
  await press("Control+Shift+F");
  await page.keyboard.type("b.txt");
  await page.getByRole("option").waitFor();
  await press("Enter");
  await button("Keep editing").click();
  // Declining leaves the search as it was, with the focus back in its field.
  await expectFocus(page.getByPlaceholder("Search files by name"));
  await press("Escape");

  // The second click lands on the question that the first has raised.
  await row("b.txt").dblclick({ delay: 50 });
  await button("Keep editing").click();
  await page.keyboard.type(" words");
  await press("Control+s");
  await expect.poll(() => onDisk("src/a.txt")).toBe("mine words");
  // Leaves unsaved edits again, so that the change on disk that follows collides with them.
  await page.keyboard.type(", and more");

  writeFiles(project, { "src/a.txt": "the agent's" });
  await button("Save file").click();
  await question.getByText("a.txt was changed since you opened it").waitFor();
  await button("Keep editing").click();
  // Declining must not have written anything, so the agent's text is still on disk.
  expect(onDisk("src/a.txt")).toBe("the agent's");
  await button("Save file").click();
  await button("Save anyway").click();
  await expect.poll(() => onDisk("src/a.txt")).toBe("mine words, and more");

  await editor.fill("mine, again");
  renameSync(join(project, "src"), join(project, "lib"));
  // A file now stands where the folder `src` was. Writing `src/a.txt` therefore fails with "not a
  // directory", whatever the permissions are.
  writeFiles(project, { src: "in the way" });
  await button("Save file").click();
  await preview.getByRole("alert").getByText("not a directory").waitFor();
  expect(await editor.textContent()).toBe("mine, again");
  // The failed save must not count as a save: closing still asks about the edits.
  await button("Close editor").click();
  await button("Keep editing").click();

  // The folder comes back with its file.
  rmSync(join(project, "src"));
  await button("Save file").click();
  await question.getByText("a.txt was moved or deleted").waitFor();
  await button("Save anyway").click();
  await expect.poll(() => onDisk("src/a.txt")).toBe("mine, again");
  // The message of the failed save has to go once a later save succeeds.
  expect(await page.getByRole("alert").count()).toBe(0);
});

test("an open file follows the disk, and what changed there is offered to whoever has unsaved edits", async () => {
  const project = folderWith({ "a.txt": "one", "b.txt": "one\ntwo" });
  const { page, box, open, editor, preview, button, press, onDisk, showTechnicalDetails } =
    await openFiles(project);
  const text = () => editor.textContent();
  const notice = preview.getByText("Changed on disk");

  await open("a.txt");
  await editor.getByText("one").waitFor();
  writeFiles(project, { "a.txt": "two" });
  await expect.poll(text).toBe("two");
  // The loaded text is the new starting point, so there is nothing to revert although the file
  // differs from what was opened.
  expect(await button("Revert changes").isDisabled()).toBe(true);

  await editor.fill("mine");
  writeFiles(project, { "a.txt": "three" });
  await notice.waitFor();
  expect(await text()).toBe("mine");
  await expectAccessible(page);
  await button("Load and discard my edits").click();
  await expect.poll(text).toBe("three");
  await notice.waitFor({ state: "hidden" });
  // The edits are one step back.
  await editor.click();
  await press("Control+z");
  await expect.poll(text).toBe("mine");
  // From the message, nothing in the file is taken back.
  await page.keyboard.type("!");
  await box.press("Control+z");
  expect(await text()).toBe("mine!");

  writeFiles(project, { "a.txt": "four" });
  await notice.waitFor();
  // Reverting goes to what the disk holds now, "four", and not to the "three" that was loaded
  // before the edits.
  await button("Revert changes").click();
  await expect.poll(text).toBe("four");
  await editor.fill("mine, again");
  rmSync(join(project, "a.txt"));
  await preview.getByText("This file no longer exists").waitFor();
  expect(await text()).toBe("mine, again");
  await button("Save file").click();
  await button("Save anyway").click();
  await expect.poll(() => onDisk("a.txt")).toBe("mine, again");
  await preview.getByText("This file no longer exists").waitFor({ state: "hidden" });

  // Without the file tree nothing watches the folder. The caret stays with its line.
  await open("b.txt");
  await showTechnicalDetails();
  await page.getByRole("tree").waitFor({ state: "hidden" });
  await editor.click();
  await press("Control+Home", "End");
  writeFiles(project, { "b.txt": "zero\none\ntwo" });
  // With the tree hidden, the window's focus event is what makes the editor look at the file
  // again. It is dispatched by hand because the window doesn't really lose its focus here.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  // `textContent` joins the lines without breaks.
  await expect.poll(text).toBe("zeroonetwo");
  await press("!");
  // The caret stood after "one", at offset 3. Keeping the offset instead of the line would have
  // given "zer!oonetwo".
  await expect.poll(text).toBe("zeroone!two");
});

test("unsaved edits outlast a killed browser, and are offered when the file is opened again", async () => {
  const project = folderWith({ "a.txt": "one", "src/b.txt": "two", "c.txt": "" });
  const app = await openFiles(project);
  // Holds one entry for each file with edits that were neither saved nor discarded, which is why
  // the count goes from 1 to 2 and ends at none.
  const keptEdits = (dataDir: string) => readdirSync(join(dataDir, "file-edits"));
  // Finds the browser among the host's descendants by a switch on its command line. SIGKILL can't
  // be caught, so no code that runs on closing gets a chance to store the edits. The app's process
  // is called `host` here to keep the global `process` within reach.
  function killBrowser({ process: host }: App) {
    const isBrowser = (pid: number) => commandLineOf(pid).includes("--remote-debugging-pipe");
    process.kill(descendantsOf(host.pid!).find(isBrowser)!, "SIGKILL");
  }

  await app.open("a.txt");
  await app.editor.fill("one, mine");
  // The kill has to wait until the edits are stored; sooner, they would be lost for good.
  await expect.poll(() => keptEdits(app.dataDir)).toHaveLength(1);
  killBrowser(app);
  const second = await app.restart();
  const files = await showFiles(second.page, project);
  await files.open("b.txt");
  await files.editor.fill("two, mine");
  await expect.poll(() => keptEdits(app.dataDir)).toHaveLength(2);
  killBrowser(second);

  // The agent goes on meanwhile.
  writeFiles(project, { "a.txt": "one, the agent's" });
  renameSync(join(project, "src"), join(project, "lib"));
  const { page } = await second.restart();
  const { open, row, editor, preview, question, onDisk } = await showFiles(page, project);
  // `showFiles` returns no button helper, and the one from `openFiles` is bound to the page that
  // was killed first.
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  // A file without kept edits opens as it is, even while edits of two others are waiting.
  await open("c.txt");
  await expect.poll(() => editor.textContent()).toBe("");
  await open("b.txt");
  await preview.getByText("Your unsaved edits from last time are back.").waitFor();
  expect(await editor.textContent()).toBe("two, mine");
  await expectAccessible(page);
  await button("Save file").click();
  // The edits were made in `src/b.txt`, and the folder has been renamed since. They must go to the
  // file's new place.
  await expect.poll(() => onDisk("lib/b.txt")).toBe("two, mine");

  await open("a.txt");
  await preview.getByText("Changed on disk").waitFor();
  expect(await editor.textContent()).toBe("one, mine");
  await button("Save file").click();
  // The edits were based on "one". That must be remembered across the restart, or saving would
  // silently replace the agent's text.
  await question.getByText("a.txt was changed since you opened it").waitFor();
  await button("Keep editing").click();
  expect(onDisk("a.txt")).toBe("one, the agent's");
  await row("c.txt").click();
  await button("Discard changes").click();
  await page.getByRole("heading", { name: "c.txt" }).waitFor();
  // One entry went with the save of `b.txt`, the other with the discarded edits of `a.txt`.
  await expect.poll(() => keptEdits(app.dataDir)).toEqual([]);

  // Another view only hides the editor. Given up once, the edits are gone, and aren't asked about again.
  await editor.fill("mine");
  await button("Work").click();
  await button("Discard changes").click();
  await question.waitFor({ state: "hidden" });
  await button("Pages").click();
  await page.getByRole("heading", { name: "A home for your workspace" }).waitFor();
  expect(await question.count()).toBe(0);
  await expect.poll(() => keptEdits(app.dataDir)).toEqual([]);
});

test("binary, huge, vanished, foreign and oddly named files", async () => {
  // In Latin-1 the "é" is the single byte E9. Followed by a line break, that is not valid UTF-8.
  const latin1 = Buffer.from("café\n", "latin1");
  // Characters with a meaning elsewhere: a leading dash starts an option, `#`, `?` and `%20` are
  // special in URLs, and quotes, backslashes and non-ASCII letters get escaped in some tools'
  // output.
  const odd = `-a #1?%20 "ü" \\.txt`;
  // The zero byte makes `a.bin` binary. `huge.log` has 11 × 1,048,576 = 11,534,336 bytes, which is
  // over 10 MB by either way of counting.
  const project = folderWith({
    "a.bin": Buffer.from([1, 0, 2]),
    "huge.log": "x".repeat(11 * 2 ** 20),
    "latin1.txt": latin1,
    "gone.txt": "",
    [odd]: "odd",
  });
  const { page, open, row, editor, preview, button, press, onDisk } = await openFiles(project);
  const message = (text: string) => preview.getByText(text).waitFor();

  await open("a.bin");
  await message("This is not a text file");
  await expectAccessible(page);
  writeFiles(project, { "a.bin": "text now" });
  await open("a.bin");
  await message("text now");
  await open("huge.log");
  await message("larger than 10 MB");

  await open("latin1.txt");
  await message("This file is not valid UTF-8");
  await editor.click();
  await press("x", "Enter", "Control+s");
  // None of the keys may have changed the text. The undecodable byte is shown as U+FFFD, and
  // saving that would destroy the original character.
  expect(await editor.textContent()).toBe("caf\uFFFD");

  await row(odd).click();
  await editor.getByText("odd").waitFor();
  await editor.fill("still odd");
  await button("Save file").click();
  await expect.poll(() => onDisk(odd)).toBe("still odd");
  // Compared as bytes, and after another file has been saved, so that a late write would show as
  // well.
  expect(readFileSync(join(project, "latin1.txt"))).toEqual(latin1);

  await press("Control+Shift+F");
  await page.keyboard.type("gone");
  await page.getByRole("option").waitFor();
  // Deleted while it is still listed as a result, so Enter opens a path that no longer leads
  // anywhere.
  rmSync(join(project, "gone.txt"));
  await press("Enter");
  await message("This file no longer exists");
});

test("a file that an answer names opens beside the calm chat, and its unsaved edits reach the quit guard", async () => {
  const project = folderWith({ "src/deposit.ts": "one" });
  const script = { turns: [{ steps: [{ say: `See \`${project}/src/deposit.ts\`.` }] }] };
  const { page, box, press, quit, dataDir } = await openChat({ project, script });
  await box.fill("Where?");
  await press("Enter");
  await page.getByRole("link", { name: "deposit.ts" }).click();
  await page.getByRole("textbox", { name: "src/deposit.ts" }).fill("two");
  await page.getByText("modified").waitFor();

  await quit();
  // There is no display to ask on.
  expect(readFileSync(join(dataDir, "app-log.jsonl"), "utf8")).toContain("Could not ask");
});

test("the editor stands beside the chat with one review rail at most, and its edits outlast the technical details", async () => {
  const { page, open, editor, preview, button, box, showTechnicalDetails } = await openFiles(
    folderWith({ "a.txt": "one" }),
  );
  await page.setViewportSize({ width: 1280, height: 820 });
  await button("Hide sidebar").first().click();
  await open("a.txt");
  // Hidden elements count too; otherwise a second rail that is merely out of sight would go
  // unnoticed.
  const rails = page.getByRole("complementary", { name: "Review", includeHidden: true });
  // The same button opens the rail and closes it, and the editor must stay to the right of the
  // message box both times.
  for (const count of [1, 0]) {
    await button("Review panel").click();
    await expect.poll(() => rails.count()).toBe(count);
    const chat = (await box.boundingBox())!;
    expect((await preview.boundingBox())!.x).toBeGreaterThan(chat.x + chat.width);
  }

  // The calm chat doesn't show the diff that covers the editor.
  await button(/^Diff viewer/).click();
  await preview.waitFor({ state: "hidden" });
  await showTechnicalDetails();
  await editor.fill("two");
  // Switching the details back on brings the tree's button back, and the edit made without them
  // must still be there.
  await showTechnicalDetails();
  await button("File tree").click();
  await page.getByRole("tree").waitFor();
  expect(await editor.textContent()).toBe("two");
});
