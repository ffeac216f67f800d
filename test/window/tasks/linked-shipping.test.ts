/*
 * Takes linked tasks over two repositories, shop and api, from changed files to shipping. The
 * first test rejects one edit, rewrites another by hand and commits both repositories with
 * suggested messages, then reads the remotes and the recorded pull requests to see what was really
 * shipped. The second holds a ship inside a commit hook, with files in the home folder as signals
 * between test and hook, and watches the focus while another workspace comes forward.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { addHook, git, writeFiles } from "@test/support/git";
import { expect, test } from "vitest";
import { openTerminal } from "../open-terminal";
import { edit, openRepositories } from "./open-repositories";

test("in two repositories the user reads, rejects, edits, commits with suggested messages and ships", async () => {
  const { page, button, dialog, repoButton, engine, github, remotes, ...app } = await openRepositories();
  const [shop, api] = await app.startTask("Prices in cents");
  const edits = [
    edit(join(shop, "cart.ts"), "new cart\n"),
    edit(join(shop, "tax.ts"), "wrong tax\n"),
    edit(join(api, "prices.ts"), "new prices\n"),
  ];
  // The second suggestion hangs on "checked prices", which exists only once the user has rewritten
  // the agent's "new prices". It can't be given for an outdated diff.
  engine.script({
    turns: [{ steps: [{ tool: edits }] }],
    oneShots: [
      { match: "new cart", text: "feat: count the cart in cents" },
      { match: "checked prices", text: "feat: give prices in cents" },
    ],
  });
  const viewer = page.getByRole("region", { name: "Diff Viewer" });
  const entry = (name: string) => viewer.getByRole("group", { name, exact: true });

  async function readDiff(name: string, lines: string[]) {
    await entry(name).getByRole("button", { expanded: false }).first().click();
    // The first row is left out. The others read as line number, sign and text run together, as in
    // "1-old tax".
    await expect
      .poll(async () => (await entry(name).getByRole("row").allTextContents()).slice(1))
      .toEqual(lines);
  }
  // Commits whatever repository the viewer shows, so the right one must be chosen first. Waiting
  // for the clean tree keeps the next step from running into an unfinished commit.
  async function commitAsSuggested(message: string) {
    await viewer.getByRole("button", { name: "Commit", exact: true }).click();
    await button("Suggest message").click();
    await expect.poll(() => dialog.getByLabel("Commit message").inputValue()).toBe(message);
    await page.keyboard.press("Control+Enter");
    await viewer.getByText("Working tree is clean").waitFor();
  }

  await page.locator("[data-composer] textarea").fill("Use cents in both");
  await page.keyboard.press("Enter");
  await app.thread.getByText("Done.").waitFor();
  await page.locator("[data-live-answer]").waitFor({ state: "detached" });
  await page.keyboard.press("Control+g");
  await readDiff("tax.ts", ["1-old tax", "1+wrong tax"]);
  await button("Discard changes in tax.ts").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Reject" }).click();
  await entry("tax.ts").waitFor({ state: "hidden" });
  // The rejection must reach the disk, or tax.ts would turn up in the commit that follows.
  expect(readFileSync(join(shop, "tax.ts"), "utf8")).toBe("old tax\n");
  await commitAsSuggested("feat: count the cart in cents");
  await repoButton("shop main clean").waitFor();

  await repoButton("api 1 changed", false).click();
  await readDiff("prices.ts", ["1-old prices", "1+new prices"]);
  await entry("prices.ts").getByRole("button", { name: "Open file" }).click();
  await page.getByRole("region", { name: "Editor" }).getByRole("textbox").fill("checked prices\n");
  await page.keyboard.press("Control+s");
  // Saving takes a moment. Both the file and the vanished "modified" mark are awaited before the
  // editor is left, so that the suggestion is made from the saved text.
  await expect.poll(() => readFileSync(join(api, "prices.ts"), "utf8")).toBe("checked prices\n");
  await page.getByRole("region", { name: "Editor" }).getByText("modified").waitFor({ state: "hidden" });
  await button(/^Diff viewer/i).click();
  await commitAsSuggested("feat: give prices in cents");
  await repoButton("api clean").waitFor();

  await button("Ship all").click();
  await button("Ship").click();
  // The linked api is listed before the main shop. Each repository numbers its own pull requests,
  // so both are #1.
  await expect
    .poll(() => dialog.getByRole("list", { name: "Results" }).getByRole("listitem").allInnerTexts(), {
      timeout: 60_000,
    })
    .toEqual(["api", "shop"].map((name) => expect.stringMatching(`^${name}\\s+Shipped\\s+PR #1`)));
  const branch = git(shop, "branch", "--show-current");
  // Lists the subjects and files of the commits that the branch has beyond main. Both repositories
  // use the same branch name, which is why the one read from shop serves for api.
  const pushed = (remote: string) => git(remote, "log", "--format=%s", "--name-only", `main..${branch}`);
  expect(pushed(remotes.shop)).toBe("feat: count the cart in cents\n\ncart.ts");
  expect(pushed(remotes.api)).toBe("feat: give prices in cents\n\nprices.ts");
  expect(git(remotes.api, "show", `${branch}:prices.ts`)).toBe("checked prices");
  // Each description must point to the other repository's pull request.
  expect(github.pullRequests()).toMatchObject([
    { repo: "acme/api", headRefName: branch, body: expect.stringContaining("acme/shop/pull/1") },
    { repo: "acme/shop", headRefName: branch, body: expect.stringContaining("acme/api/pull/1") },
  ]);
  expect(app.pageErrors).toEqual([]);
});

test("a ship keeps the keys and shows its failure, also when another workspace has come forward", async () => {
  const { page, button, dialog, bar, home, ...app } = await openRepositories();
  await app.startTask("Prices in cents");
  // The hook stops the commit halfway: it creates "began" to show that it runs, waits until "go"
  // exists, then fails with a message on stderr. The test thereby decides how long the ship lasts.
  addHook(
    app.shop,
    "pre-commit",
    `cd '${home}'; touch began; until [ -e go ]; do sleep 0.1; done; echo 'too long' >&2; exit 1`,
  );
  const terminal = await openTerminal(page);
  // Nothing watches the folder here.
  await page.keyboard.type("echo new > cart.ts\n");
  await app.repoButton("shop main 1 changed").waitFor();
  // True for focus anywhere inside the dialog, whichever control has it.
  const hasFocus = () => dialog.evaluate((sheet) => sheet.contains(document.activeElement));

  await button("Ship all").click();
  await dialog.getByRole("checkbox", { name: "api clean" }).uncheck();
  await dialog.getByRole("textbox", { name: "Title" }).press("Enter");
  await expect.poll(() => existsSync(join(home, "began"))).toBe(true);
  await expect.poll(hasFocus).toBe(true);

  // From outside the dialog, as a click on a notification would do it.
  await page.dispatchEvent("body", "keydown", {
    key: "{",
    code: "BracketLeft",
    ctrlKey: true,
    shiftKey: true,
  });
  // The strip of repositories goes with its workspace, while the dialog stays and names the task
  // it belongs to.
  await page.locator('[aria-label="Repositories of this linked task"]').waitFor({ state: "detached" });
  await page.getByRole("dialog", { name: "Ship all repositories · Prices in cents" }).waitFor();
  await expect.poll(() => page.locator(".xterm-rows:visible").innerText()).toMatch(/[$#]/);
  // Not polled: the terminal's prompt is there by now, so a terminal that grabs the focus on
  // appearing would have done it.
  expect(await hasFocus()).toBe(true);

  // Lets the waiting hook go on to its failure.
  writeFiles(home, { go: "" });
  await dialog.getByRole("alert").getByText("too long").waitFor();
  await page.keyboard.press("Escape");
  await terminal.panel.waitFor();
  await page.keyboard.press("Control+Shift+BracketRight");
  await bar.waitFor();
  await button("Ship all").click();
  // The tick taken off api must outlast the failed ship, the closed dialog and the change of
  // workspace.
  await dialog.getByRole("checkbox", { name: "api clean", checked: false }).waitFor();
  await page.keyboard.press("Escape");

  // The chat, where a refused folder is reported, is not on view here.
  await page.keyboard.press("Control+Shift+H");
  await page.getByRole("region", { name: "Diff Viewer" }).waitFor();
  // The folder to be picked is set before the click that asks for it.
  app.pick(app.api);
  await button("Add repository").click();
  await bar.getByRole("alert").getByText("This repository is already in the task").waitFor();
  expect(app.pageErrors).toEqual([]);
});
