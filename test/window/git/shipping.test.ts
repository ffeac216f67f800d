/*
 * Takes changes from the working tree to commit, push and pull request through the diff viewer,
 * and checks the outcome with git itself and not just by what the window says. Each test builds a
 * repository, opens it with openChanges and then alternates between acting in the viewer and
 * changing files or hooks behind its back. GitHub and the browser are replaced by recorders that
 * the tests can question, and the agent follows a script. The later tests cover odd files, long
 * diffs and copying.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { addHook, createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, test } from "vitest";
import { openChanges } from "./open-changes";

const read = (repo: string, name: string) => readFileSync(join(repo, name), "utf8");
/**
 * With -z git ends names with a NUL and does not quote them, so odd names come out as they are.
 * "a\0b\0" splits into "a", "b" and an empty rest, which the filter drops.
 */
const committedFiles = (repo: string) =>
  git(repo, "show", "--name-only", "--format=", "-z").split("\0").filter(Boolean);
const writes = (path: string, content: string) => ({
  tool: { name: "write", args: { path }, write: { path, content } },
});

test("the agent edits; the user reads, rejects a file, edits another, commits with a suggested message, pushes and opens a pull request", async () => {
  const github = fakeGitHub();
  const bin = tempDir("bin");
  const browser = standInProgram(bin, "xdg-open");
  setEnv({ PATH: bin + delimiter + process.env.PATH });
  // The CRLF ending is there so that a rejection has to bring back the exact bytes.
  const repo = createRepo("quotes", { "deposit.ts": "const share = 0.2;\n", "rates.txt": "old\r\n" });
  const remote = github.publish(repo, "acme/quotes");
  git(repo, "switch", "-c", "fix/deposit");
  // The one-shot answer hangs on 0.35, the value the user types later. The agent's 0.3 does not
  // contain it, so the suggestion must be made from the saved edit.
  const { page, box, viewer, dialog, message, button, answer, entry, expand, lists, tells } =
    await openChanges(repo, {
      turns: [
        {
          steps: [
            writes("deposit.ts", "const share = 0.3;\n"),
            writes("rates.txt", "wrong \r\n"),
            writes("deposit.test.ts", "test();\n"),
            writes("scratch.txt", "notes\n"),
            { say: "Done." },
          ],
        },
      ],
      oneShots: [{ match: "share = 0.35", text: "fix: raise the deposit" }],
    });
  await viewer.getByText("Working tree is clean").waitFor();

  await box.fill("Raise the deposit");
  await box.press("Enter");
  await page.getByRole("log").getByText("Done.").waitFor();
  // The answer's text can be seen while the turn is still running; the list is checked after the
  // live answer has gone.
  await page.locator("[data-live-answer]").waitFor({ state: "detached" });
  // Changed files come first, then the new ones, each group in its own order.
  await lists(["deposit.ts", "rates.txt", "deposit.test.ts", "scratch.txt"]);

  // Opened between the composer and the review, the list has its least height.
  await page.keyboard.press("Control+g");
  await page.setViewportSize({ width: 1000, height: 700 });
  await page.keyboard.press("Control+Shift+KeyU");
  await page.keyboard.press("Control+g");
  // Waits for a visible element, so an entry must be drawn even in the little room left.
  await entry("deposit.ts").waitFor();
  await page.keyboard.press("Control+Shift+KeyU");
  await page.setViewportSize({ width: 1280, height: 820 });

  await expand("deposit.ts");
  await expect
    .poll(() => entry("deposit.ts").getByRole("row").allTextContents())
    .toEqual(["@@@ -1 +1 @@", "1-const share = 0.2;", "1+const share = 0.3;"]);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  await button("Discard changes in rates.txt").click();
  await answer("Reject");
  await lists(["deposit.ts", "deposit.test.ts", "scratch.txt"]);
  expect(read(repo, "rates.txt")).toBe("old\r\n");

  await entry("deposit.ts").getByRole("button", { name: "Open file" }).click();
  await page.getByRole("region", { name: "Editor" }).getByRole("textbox").fill("const share = 0.35;\n");
  await page.keyboard.press("Control+s");
  // The commit takes the file from disk, so the save has to have arrived there before the viewer
  // is used again.
  await expect.poll(() => read(repo, "deposit.ts")).toBe("const share = 0.35;\n");
  await page.getByRole("region", { name: "Editor" }).getByText("modified").waitFor({ state: "hidden" });
  await page.getByRole("button", { name: /^Diff viewer/i }).click();

  await button("Commit + Push").click();
  // New files start unchecked. Checking one of the two leaves scratch.txt as the one that is not
  // committed.
  await dialog.getByLabel("deposit.test.ts").check();
  await dialog.getByText("1 new file will not be committed.").waitFor();
  await answer("Suggest message");
  await expect.poll(() => message.inputValue()).toBe("fix: raise the deposit");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Control+Enter");
  await dialog.getByText("Push fix/deposit to origin/fix/deposit?").waitFor();
  await answer("Push");
  // The hash is read from HEAD as this line runs, so the commit has to exist before the push is
  // confirmed.
  await tells("status", `Committed ${git(repo, "rev-parse", "HEAD").slice(0, 8)} and pushed the branch.`);
  // The button that led to the push has gone under the question.
  await viewer.locator(":focus").waitFor();
  // In git's order, where "deposit.t" followed by "e" sorts before "deposit.t" followed by "s".
  expect(committedFiles(repo)).toEqual(["deposit.test.ts", "deposit.ts"]);
  // Asks the remote, since the local branch would show the commit without any push.
  expect(git(remote, "log", "-1", "--format=%s", "fix/deposit")).toBe("fix: raise the deposit");
  expect(git(remote, "show", "fix/deposit:deposit.ts")).toBe("const share = 0.35;");
  await lists(["scratch.txt"]);

  // Makes the first attempt fail. The description is not filled in again for the second, yet the
  // pull request must carry it, so it has to survive the failure.
  github.failOn("pr create", "HTTP 502");
  await button("PR").click();
  await dialog.getByLabel("Description").fill("The deposit is 30 %.");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await answer("Create PR");
  await tells("alert", "HTTP 502");
  github.recover();
  await button("PR").click();
  // Enter in a field sends the form, without the button.
  await dialog.getByLabel("Base branch").press("Enter");
  const url = "https://github.com/acme/quotes/pull/1";
  await tells("status", `Pull request created. ${url}`);
  await button("Open PR #1").waitFor();
  expect(github.pullRequests()).toMatchObject([
    {
      title: "fix: raise the deposit",
      body: "The deposit is 30 %.",
      base: "main",
      headRefName: "fix/deposit",
    },
  ]);
  // The button to open the pull request was not pressed, so the one call comes from creating it,
  // and the failed attempt opened nothing.
  await expect.poll(browser.calls).toEqual([[url]]);
});

test("refusing hooks say why, and neither the message nor the commit is lost", async () => {
  const repo = createRepo();
  const remote = fakeGitHub().publish(repo);
  // Both hooks refuse, so the commit is stopped first and, once this one is removed, the push.
  addHook(repo, "pre-commit", "echo 'lint: README.md:1 is too short' >&2; exit 1");
  addHook(repo, "pre-push", "echo 'tests fail' >&2; exit 1");
  writeFiles(repo, { "README.md": "x\n", "new.txt": "new\n" });
  const { page, box, viewer, dialog, message, button, answer, tells } = await openChanges(repo);

  await button("Commit").click();
  await message.fill("A message that took long to write");
  await dialog.getByLabel("new.txt").check();
  // The dialog is left unsent. Its message and the checked file have to come back after the
  // reload, as the checks before the second commit show.
  await page.reload();
  await box.waitFor();
  await page.keyboard.press("Control+g");
  await button("Commit").click();
  // Changes the file while the dialog is open, so what the user saw is no longer what would be
  // committed.
  writeFiles(repo, { "README.md": "y\n" });
  await dialog
    .getByText("Changed since you opened this: README.md. The commit takes what is there now.")
    .waitFor();
  await answer("Commit");
  await tells("alert", "lint: README.md:1 is too short");
  // The M stands in the second column and new.txt is still untracked: the refused commit has left
  // nothing staged.
  expect(git(repo, "status", "--short")).toBe(" M README.md\n?? new.txt");
  // After the commit's end, its buttons take a moment to look as they can be pressed.
  await expect.poll(() => seriousAccessibilityFaults(page)).toEqual([]);

  await button("Close diff viewer").click();
  await viewer.waitFor({ state: "detached" });
  rmSync(join(repo, ".git/hooks/pre-commit"));
  await page.keyboard.press("Control+g");
  // The reason was not dealt with when the viewer was closed, so it is shown again on opening.
  await tells("alert", "lint: README.md:1 is too short");
  await button("Commit + Push").click();
  expect(await message.inputValue()).toBe("A message that took long to write");
  expect(await dialog.getByLabel("new.txt").isChecked()).toBe(true);
  await answer("Commit + Push");
  await answer("Push");
  // The s flag lets the dot cross line breaks in the hook's output. The commit itself is kept.
  await tells("alert", /was saved locally, but Push did not complete: .*tests fail/s);

  rmSync(join(repo, ".git/hooks/pre-push"));
  // The commit already exists, so a push is all that is left, and the button goes once nothing
  // waits to be pushed.
  await button("Push").click();
  await answer("Push");
  await tells("status", "Pushed 1 commit.");
  await button("Push").waitFor({ state: "detached" });
  await viewer.locator(":focus").waitFor();
  await button("Close diff viewer").press("Enter");
  // With the viewer gone, the focus has to land in the composer and not be lost.
  await expect.poll(() => box.evaluate((box) => box === document.activeElement)).toBe(true);
  expect(git(remote, "log", "-1", "--format=%s")).toBe("A message that took long to write");
});

test("a commit that ends while one is elsewhere tells there why it was refused, or not pushed", async () => {
  const repo = createRepo("alpha");
  fakeGitHub().publish(repo);
  // The hook holds the commit until .git/go exists and lets it through if .git/fine exists too.
  // That lets the test leave the viewer first and choose the outcome afterwards.
  addHook(
    repo,
    "pre-commit",
    "until [ -e .git/go ]; do sleep 0.05; done; [ -e .git/fine ] || { echo 'lint: too short' >&2; exit 1; }",
  );
  writeFiles(repo, { "README.md": "x\n" });
  const { page, box, viewer, message, button, answer } = await openChanges(repo);
  const chat = page.getByRole("log", { name: "Conversation" });
  await page.evaluate((folder) => oruDesktop.workspace.create("beta", folder), tempDir("beta"));
  // The second project was made through the page's own interface; the test reloads before it uses
  // its tab.
  await page.reload();
  await box.waitFor();
  await page.keyboard.press("Control+g");

  await button("Commit").click();
  await message.fill("Shorten it");
  await answer("Commit");
  await button("Close diff viewer").click();
  await viewer.waitFor({ state: "detached" });
  // Released after the viewer has gone, so the refusal has to appear in the conversation.
  writeFiles(repo, { ".git/go": "" });
  await chat.getByText("lint: too short").waitFor();

  // Without this the second commit would not wait, and could end before the other project is
  // opened.
  rmSync(join(repo, ".git/go"));
  writeFiles(repo, { ".git/fine": "" });
  await page.keyboard.press("Control+g");
  await button("Commit + Push").click();
  await answer("Commit + Push");
  await page.locator("[data-strip=projects] [data-tab]").filter({ hasText: "beta" }).click();
  writeFiles(repo, { ".git/go": "" });
  // The conversation in sight is that of beta, so the message has to name the project it is about.
  await chat.getByText(/^In alpha: Commit .* was saved locally, but Push did not complete/).waitFor();
});

test("binary, huge, vanished and oddly named files are explained, and nothing else is touched", async () => {
  // Letters beyond ASCII, quotes, brackets and a backslash: git quotes such names in its plain
  // output, and brackets are a pattern in its path arguments.
  const odd = 'ünï "q" [1]\\x.txt';
  const repo = createRepo("odd", { "logo.png": Uint8Array.of(0, 1), [odd]: "one\n", "gone.txt": "one\n" });
  // The zero bytes make logo.png and blob.bin binary, dump.sql is plain text but too long, and
  // min.js is a single line of a million characters.
  writeFiles(repo, {
    "logo.png": Uint8Array.of(0, 2),
    [odd]: "two\n",
    "gone.txt": "two\n",
    "blob.bin": Uint8Array.of(1, 0, 2),
    "dump.sql": "x".repeat(3_000_000),
    "min.js": "y".repeat(1_000_000),
  });
  const { page, viewer, dialog, message, button, answer, entry, expand, lists, tells } =
    await openChanges(repo);
  // The changed files sort by bytes, which puts the name starting with ü after logo.png; the new
  // files follow.
  await lists(["gone.txt", "logo.png", odd, "blob.bin", "dump.sql", "min.js"]);

  for (const name of ["logo.png", "blob.bin", "dump.sql"]) {
    await expand(name);
    await entry(name).getByText("This file is binary or too large to show as text.").waitFor();
    expect(await button(`Discard changes in ${name}`).isDisabled()).toBe(true);
  }
  // Rejecting the shown files together is barred as well while the list holds such files.
  expect(await button("Reject: Discard changes in shown files").isDisabled()).toBe(true);
  await button("Close diff viewer").focus();
  // The disabled control still takes the focus, so a keyboard user can read why, and Enter on it
  // must not open a dialog.
  await page.keyboard.press("Tab");
  await page.getByRole("tooltip").getByText("Binary files, symlinks, submodules").waitFor();
  await page.keyboard.press("Enter");
  expect(await dialog.count()).toBe(0);
  await expand("min.js");
  // 1,000,000 characters less the 5,000 that are shown.
  await viewer.getByText("… 995000 more characters").waitFor();

  await button("Discard changes in gone.txt").click();
  // The file vanishes between question and answer. The rejection must then refuse, and not bring
  // the file back from what it saw before.
  rmSync(join(repo, "gone.txt"));
  await answer("Reject");
  await tells("alert", "The selected changes are no longer current.");
  await entry("gone.txt").getByText("DELETED").waitFor();
  expect(existsSync(join(repo, "gone.txt"))).toBe(false);

  await button("Commit").click();
  await message.fill("Odd files");
  await answer("Commit");
  await tells("status", "Committed");
  // The deletion is committed with the two changes, while the three new files, which nobody
  // checked, stay out.
  expect(committedFiles(repo)).toEqual(["gone.txt", "logo.png", odd]);

  // The name is written as bytes: a lone E9 is not valid UTF-8, and git prints it in octal as
  // \351.
  writeFileSync(Buffer.from(join(repo, "latin-\xe9.txt"), "latin1"), "one\n");
  git(repo, "add", "latin-*");
  // Staging "one" first makes the file known to git, so "two" is a change that could be discarded
  // if the name were readable.
  writeFileSync(Buffer.from(join(repo, "latin-\xe9.txt"), "latin1"), "two\n");
  await button("Refresh diff").click();
  const unreadable = viewer.getByRole("button", { name: /^Discard changes in "a\/latin-\\351/ });
  expect(await unreadable.getAttribute("data-tooltip")).toContain("file names that are not valid UTF-8");
});

test("the shortcut reviews and commits the session's files, and the staged view commits nothing unseen", async () => {
  const repo = createRepo("mono", { "app/mine.txt": "1\n", "app/theirs.txt": "1\n" });
  writeFiles(repo, { "app/theirs.txt": "2\n" });
  // Opened in a subfolder: the agent writes ./mine.txt, and the viewer must list it as
  // app/mine.txt, counted from the repository's root.
  const { page, box, viewer, message, button, answer, lists, tells } = await openChanges(join(repo, "app"), {
    turns: [{ steps: [writes("./mine.txt", "2\n"), { say: "Done." }] }],
  });
  await button("Commit").waitFor();
  // The button bears the name of the current view, and a click switches to the other one.
  await button("Working").click();
  await viewer.getByText("No staged changes").waitFor();
  await button("Commit").waitFor({ state: "detached" });
  await button("Staged").click();
  await button("Close diff viewer").click();
  await box.fill("Change mine");
  await box.press("Enter");
  await page.getByRole("log").getByText("Done.").waitFor();

  await page.keyboard.press("Control+Shift+h");
  await viewer.getByRole("heading", { level: 1 }).waitFor();
  // The change to theirs.txt was made outside the session, so the shortcut's list leaves it out.
  await lists(["app/mine.txt"]);
  git(repo, "add", "app/mine.txt");
  // Now HEAD holds 1, the index 2 and the working tree 3. The staged view shows the 2, so
  // committing from there is refused because of the 3.
  writeFiles(repo, { "app/mine.txt": "3\n" });
  await button("Working").click();
  await lists(["app/mine.txt"]);
  await button("Commit").click();
  await tells("alert", /unstaged changes that this view does not show.*app\/mine\.txt/s);

  await button("Staged").click();
  await page.keyboard.press("Control+Shift+h");
  await page.getByText("1 file also has staged changes").waitFor();
  await message.fill("Only mine");
  await answer("Commit + Push");
  // The commit goes through, but theirs.txt is still changed, which is enough to stop the push.
  await tells("alert", "Push did not complete: Commit the working tree before pushing.");
  expect(committedFiles(repo)).toEqual(["app/mine.txt"]);
  await viewer.getByText("No matching changes for this session").waitFor();

  await button("Files touched in this session").click();
  // With the filter off, theirs.txt is the one entry left, so the name matches a single button.
  await button("Open file").click();
  await page.locator("[data-side-pane]").getByText("theirs.txt").first().waitFor();
});

test("a long diff draws the lines in sight, and a rejection keeps the reader's place", async () => {
  // The names run from file-00 to file-79. With a-long.txt, which sorts first, there are 81 files.
  const names = Array.from({ length: 80 }, (_, index) => `file-${String(index).padStart(2, "0")}.txt`);
  const repo = createRepo();
  writeFiles(repo, Object.fromEntries(names.map((name) => [name, "text\n"])));
  writeFiles(repo, {
    "a-long.txt": Array.from({ length: 5000 }, (_, index) => `line ${index + 1}\n`).join(""),
  });
  const { viewer, button, answer, entry, expand } = await openChanges(repo);
  const list = viewer.locator("[data-diff-list]");

  await expand("a-long.txt");
  await viewer.getByText("line 1", { exact: true }).waitFor();
  // The table has the height of the full diff although few rows are drawn, so its end can be
  // scrolled to directly.
  await list.evaluate((list) => list.scrollTo(0, list.querySelector("table")!.offsetHeight - 100));
  await viewer.getByText("line 5000", { exact: true }).waitFor();
  // Far fewer rows than the 5,000 lines, even with the end in sight.
  expect(await viewer.getByRole("row").count()).toBeLessThan(150);

  await list.evaluate((list) => list.scrollBy(0, -2000));
  await entry("a-long.txt").getByRole("button", { expanded: true }).click();
  // The long entry is the first, so closing it from deep inside has to lead back to the top.
  await expect.poll(() => list.evaluate((list) => list.scrollTop)).toBe(0);
  await entry("file-00.txt").waitFor();

  await list.evaluate((list) => list.scrollBy(0, 1000));
  // Hovering makes Playwright scroll the button into view now, before the place is measured, and
  // not at the click.
  await button("Discard changes in file-30.txt").hover();
  const place = await entry("file-29.txt").boundingBox();
  await button("Discard changes in file-30.txt").click();
  await answer("Reject");
  // The rejected file has gone from the 81, and the neighbour above must not have moved by a
  // pixel.
  await viewer.getByText("80 files").waitFor();
  expect(await entry("file-29.txt").boundingBox()).toEqual(place);
});

test("a carriage return inside a line hides no code", async () => {
  const repo = createRepo();
  // The first carriage return stands alone. JavaScript ends the comment there, so sendKeys() runs
  // although it could look like part of the comment.
  writeFiles(repo, { "rates.ts": "let rate; // none\rsendKeys();\r\n" });
  const { entry, expand } = await openChanges(repo);

  await expand("rates.ts");
  // Colouring has to be done before the text is read, so that the mark is checked in the final
  // cells.
  await entry("rates.ts").locator(".syntax-keyword").waitFor();
  expect(await entry("rates.ts").getByRole("cell").last().textContent()).toBe(
    "let rate; // none␍sendKeys();",
  );
});

test("lines that are marked over several screens are copied whole", async () => {
  const repo = createRepo("days", { "README.md": "" });
  // Every seventh line is empty, to show that blank lines are copied too. The last, 299, leaves 5
  // when divided by 7 and so has text to click on.
  const text = Array.from({ length: 300 }, (_, day) => (day % 7 === 6 ? "" : `Day ${day}`)).join("\n");
  writeFiles(repo, { "days.txt": `${text}\n` });
  const { page, box, viewer, expand } = await openChanges(repo);
  await expand("days.txt");
  // A click at the left edge sets the start before the first letter; the later one with Shift, to
  // the right of the text, sets the end.
  await viewer.getByText("Day 0", { exact: true }).click({ position: { x: 0, y: 5 } });
  await page.mouse.wheel(0, 20_000);
  await viewer.getByText("Day 299").click({ position: { x: 55, y: 5 }, modifiers: ["Shift"] });
  await page.keyboard.press("Control+c");
  await box.press("Control+v");
  // Lines that were scrolled past between the two clicks must be there too, blank ones included,
  // with no line break added at the end.
  await expect.poll(() => box.inputValue()).toBe(text);
});
