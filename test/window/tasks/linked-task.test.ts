/*
 * Follows linked tasks, which span several repositories, from choosing a repo set to editing,
 * shipping and opening files that the agent names. Each test begins with openRepositories and,
 * where the agent has to act, scripts the engine before sending a prompt. Folder choices are set
 * through pick before the button that asks for them is pressed. Results are read from the window
 * and, where files or commits matter, also from the working trees, the remotes and the recorded
 * pull requests.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { addHook, commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { expect, test } from "vitest";
import { expectFocus } from "../composer/open-chat";
import { runCommand } from "../sessions/open-project";
import { edit, openRepositories } from "./open-repositories";

test("a linked task edits two repositories and ships them, the second after its hook has refused", async () => {
  const { page, button, dialog, bar, repoButton, engine, github, shop, api, remotes, ...app } =
    await openRepositories();
  // A worktree made from the last commit lacks this file, which is what the "Started from the last
  // commit" mark tells the user. It must not be among the pushed files either.
  writeFiles(api, { "notes.txt": "not committed\n" });

  await runCommand(page, "linked-task");
  await dialog.getByText("No repo sets yet.").waitFor();
  await dialog.getByRole("textbox", { name: "Task name" }).fill("Prices in cents");
  await button("New repo set…").click();
  await dialog.getByRole("textbox", { name: "Set name" }).fill("Store");
  await app.addToSet(shop, "shop");
  // One repository is not enough for a set, so this save has to be refused and the dialog must
  // stay open for the second.
  await button("Save").click();
  await dialog.getByRole("alert").getByText("Add at least 2 repositories.").waitFor();
  // The home folder is in no repository, so picking it must be refused without spoiling the set.
  app.pick(app.home);
  await button("Add repository…").click();
  await dialog.getByRole("alert").getByText("This folder is not in a git repository").waitFor();
  await app.addToSet(api, "api");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await button("Save").click();
  await dialog.getByRole("radio", { name: "Store 2 repositories · shop, api", checked: true }).waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Enter");

  await repoButton("shop main clean", true).waitFor();
  await bar.getByRole("img", { name: /^Started from the last commit/ }).waitFor();
  // The order is that of the set, shop before api. These are the task's own working folders, not
  // the repositories that were picked.
  const [shopTree, apiTree] = (await app.activeTask()).repos.map(({ workPath }) => workPath);
  const edits = [
    edit(join(shopTree!, "cart.ts"), "new cart\n"),
    edit(join(apiTree!, "prices.ts"), "new prices\n"),
    edit(join(apiTree!, "cents.ts"), "cents\n"),
    edit(join(apiTree!, "scratch.log"), "noise\n"),
  ];
  // The hold keeps the turn open after the edits until release("finish"), so the ship dialog can
  // be seen while the agent is at work.
  engine.script({ turns: [{ steps: [{ tool: edits }, { hold: "finish" }] }] });
  await page.locator("[data-composer] textarea").fill("Use cents in both");
  await page.keyboard.press("Enter");
  // All four edits must be finished before the dialog opens, leaving the held turn as the reason
  // why Ship is disabled.
  await expect.poll(() => engine.sent("tool_execution_end")).toHaveLength(edits.length);
  await button("Ship all").click();
  await dialog.getByText("The agent is still working.").waitFor();
  expect(await button("Ship").isDisabled()).toBe(true);
  await page.keyboard.press("Escape");
  engine.release("finish");
  await app.thread.getByText("Done.").waitFor();

  await button("Technical details").click();
  await button(/^Diff viewer/i).click();
  const viewer = page.getByRole("region", { name: "Diff Viewer" });
  await viewer.getByRole("group", { name: "cart.ts" }).waitFor();
  await repoButton("api 3 changed", false).click();
  await viewer.getByRole("group", { name: "prices.ts" }).waitFor();
  // Choosing api must replace shop's files in the viewer, not add to them.
  expect(await viewer.getByRole("group", { name: "cart.ts" }).count()).toBe(0);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await repoButton("shop main 1 changed", false).press("Enter");
  await viewer.getByRole("group", { name: "cart.ts" }).waitFor();

  // Git worktrees use the hooks of the repository they belong to, so a hook placed in shop also
  // runs for a commit in the task's folder.
  addHook(shop, "pre-commit", "echo 'cart.ts: line too long' >&2; exit 1");
  await button("Ship all").click();
  // New files are shipped only when ticked. api has three changes, but scratch.log is left alone,
  // so cents.ts and prices.ts are all that its remote receives.
  await dialog.getByRole("checkbox", { name: "cents.ts" }).check();
  await dialog.getByRole("textbox", { name: "Description" }).fill("No more rounding.");
  await button("Ship").click();
  const results = dialog.getByRole("list", { name: "Results" }).getByRole("listitem");
  await dialog.getByRole("alert").getByText("cart.ts: line too long").waitFor();
  // The repositories ship one by one: the failure in shop leaves api's finished pull request
  // standing.
  expect(await results.allInnerTexts()).toEqual([
    expect.stringMatching(/^api\s+Shipped\s+PR #1/),
    expect.stringMatching(/^shop\s+Failed · Commit/),
  ]);
  // The refused commit must leave the edit in the folder. The pattern accepts it staged or
  // unstaged.
  expect(git(shopTree!, "status", "--short")).toMatch(/M +cart\.ts/);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  rmSync(join(shop, ".git/hooks/pre-commit"));
  // The second run has to finish shop without shipping api twice, so api still shows #1 and the
  // list further down holds just two pull requests.
  await button("Ship again").click();
  await expect
    .poll(() => results.allInnerTexts(), { timeout: 60_000 })
    .toEqual(["api", "shop"].map((name) => expect.stringMatching(`^${name}\\s+Shipped\\s+PR #1`)));
  // Finding the button by its focus also checks that the dialog moved the focus to Close.
  await dialog.locator(":focus", { hasText: "Close" }).press("Enter");
  await dialog.waitFor({ state: "hidden" });
  await repoButton("shop main clean").waitFor();
  await expect.poll(() => bar.getByRole("button", { name: /Open pull request #1/ }).count()).toBe(2);

  const branch = git(shopTree!, "branch", "--show-current");
  const pushed = (remote: string) => git(remote, "log", "--format=%s", "--name-only", `main..${branch}`);
  expect(pushed(remotes.shop)).toBe("Prices in cents\n\ncart.ts");
  expect(pushed(remotes.api)).toBe("Prices in cents\n\ncents.ts\nprices.ts");
  // The s flag lets the dot cross line breaks: each body starts with the typed description and
  // names the other pull request further down.
  expect(github.pullRequests()).toMatchObject([
    {
      repo: "acme/api",
      title: "Prices in cents",
      body: expect.stringMatching(/^No more.+acme\/shop\/pull\/1/s),
    },
    {
      repo: "acme/shop",
      title: "Prices in cents",
      body: expect.stringMatching(/^No more.+acme\/api\/pull\/1/s),
    },
  ]);
  expect(app.pageErrors).toEqual([]);
});

test("a task in place gains a repository, and its set is edited and deleted without touching it", async () => {
  const { page, button, dialog, repoButton, shop, api, ...app } = await openRepositories();
  await runCommand(page, "new-repo-set");
  await dialog.getByRole("textbox", { name: "Set name" }).fill("Store");
  await app.addToSet(shop, "shop");
  await app.addToSet(api, "api");
  // Makes the second repository the main one. The bar then opens on api, while the task still
  // lists shop first.
  await dialog.getByRole("group", { name: api }).getByRole("radio", { name: "Main" }).check();
  await button("Save").click();
  await dialog.getByRole("radio", { name: /^Work in place/ }).check();
  await button("Start linked task").click();
  await repoButton("api main clean", true).waitFor();
  // In place means that the task works in the picked folders themselves, without worktrees.
  expect((await app.activeTask()).repos.map(({ workPath }) => workPath)).toEqual([shop, api]);

  // The focus stays until the edit is given up, and the other repository's file doesn't stay on view.
  await button("Technical details").click();
  await button("File tree").click();
  await page.getByRole("treeitem", { name: "prices.ts" }).click();
  const editor = page.getByRole("region", { name: "Editor" });
  await editor.getByRole("textbox").fill("unsaved");
  await button("Ship all").click();
  await dialog.getByText("prices.ts has unsaved changes. Only what is saved is shipped.").waitFor();
  await page.keyboard.press("Escape");
  await repoButton("shop clean", false).click();
  // Giving up the switch must leave both the editor and its text as they were. The same click is
  // then repeated and the edit discarded.
  await button("Keep editing").click();
  expect(await editor.getByRole("textbox").textContent()).toBe("unsaved");
  await repoButton("shop clean", false).click();
  await page
    .getByRole("alertdialog")
    .getByRole("button", { name: /^Discard/ })
    .click();
  await editor.waitFor({ state: "hidden" });
  await page.getByRole("treeitem", { name: "cart.ts" }).click();
  await editor.getByText("old cart").waitFor();

  const docs = createRepo("docs");
  app.pick(docs);
  await button("Add repository").click();
  await app.bar.getByRole("button", { name: /^docs.* clean$/ }).waitFor();
  // Deleting the folder after it has joined the task gives the ship a member that is missing.
  rmSync(docs, { recursive: true });
  // The task works in place, so this change lies on main and can't go into a pull request from
  // there. The ship must report that and the missing folder side by side.
  writeFiles(shop, { "cart.ts": "new cart\n" });
  // The second click of the pair must not close the dialog that the first one opened.
  await button("Ship all").dblclick({ delay: 80 });
  await dialog.getByRole("checkbox", { name: /^docs.* missing$/ }).waitFor();
  await button("Ship").click();
  await dialog.getByRole("alert").getByText("The changes are on the base branch main.").waitFor();
  await dialog.getByText("Folder missing").waitFor();
  await page.keyboard.press("Escape");

  await runCommand(page, "linked-task");
  await button("Edit Store").click();
  // api was the main repository, so its removal must pass that role to shop. The focused button
  // vanishes with its row, and the focus has to land on "Add repository…".
  await button("Remove api").click();
  await dialog.locator(":focus", { hasText: "Add repository…" }).waitFor();
  await dialog.getByRole("group", { name: shop }).getByRole("radio", { checked: true }).waitFor();
  await button("Delete set").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await dialog.getByText("No repo sets yet.").waitFor();
  await page.keyboard.press("Escape");
  // The task goes on without its set, and the uncommitted change in shop is still there.
  await repoButton("shop 1 changed").waitFor();
  expect(app.pageErrors).toEqual([]);
});

test("a file that the agent names opens from the repository that it means, after a question about unsaved edits", async () => {
  const { page, button, engine, repoButton, ...app } = await openRepositories();
  // The same file name with different contents in both repositories shows by its text which one a
  // link has opened.
  for (const [name, repo] of Object.entries({ shop: app.shop, api: app.api }))
    commitFiles(repo, { "package.json": `of ${name}` });
  const [, apiTree] = await app.startTask("Prices");
  const named = ["package.json", "prices.ts", join(apiTree, "package.json")];
  // The agent names each path between backquotes, and the page is expected to turn each into a
  // link.
  engine.script({ turns: [{ steps: [{ say: named.map((path) => `\`${path}\``).join(" and ") }] }] });
  await page.locator("[data-composer] textarea").fill("Which ones?");
  await page.keyboard.press("Enter");
  const link = (path = "") => page.getByRole("link", { name: path, exact: true });
  const editor = page.getByRole("region", { name: "Editor" });

  // A full path settles the repository: this one lies in api's folder, so api must come to the
  // front.
  await link(named[2]).click();
  await editor.getByText("of api").waitFor();
  await repoButton("api clean", true).waitFor();
  await editor.getByRole("textbox").fill("unsaved");
  // A bare name that exists in both means the main repository, even with api on view. Going there
  // would drop the unsaved text, so the question comes first, and "Keep editing" must leave api in
  // front.
  await link("package.json").click();
  await button("Keep editing").click();
  await repoButton("api clean", true).waitFor();
  await link("package.json").click();
  await button("Discard changes").click();
  await editor.getByText("of shop").waitFor();
  await repoButton("shop main clean", true).waitFor();

  // Only there, whichever is on view.
  await link("prices.ts").click();
  await editor.getByText("old prices").waitFor();

  // The folder of a task has the name of its project, too.
  await page.getByRole("button", { name: /Current workspace/ }).click();
  await page.getByPlaceholder("Find a workspace or folder…").fill("shop");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: /^shop Current workspace/ }).waitFor();
  expect(app.pageErrors).toEqual([]);
});

test("what is typed once a task has begun is its message, and a dialog that leads nowhere gives the focus back", async () => {
  const { page, button, dialog, engine, shop, api, pageErrors } = await openRepositories();
  const members = [
    { name: "shop", sourcePath: shop, role: "main" as const },
    { name: "api", sourcePath: api, role: "linked" as const },
  ];
  // Saves the set through the page's own interface instead of the dialog. The function runs in the
  // page and can't see the test's variables, so the members are handed over as an argument.
  await page.evaluate((members) => oruDesktop.repoSets.save({ name: "Store", members }), members);
  await button("Technical details").click();
  // A slow start makes the typing below likely to begin before the engine is ready, when a late
  // change of focus would swallow letters.
  engine.script({ start: { delayMs: 500 } });
  const opener = button("New linked task");
  const box = page.locator("[data-composer] textarea");
  await opener.click();
  await dialog.getByRole("textbox", { name: "Task name" }).waitFor();
  await page.keyboard.press("Escape");
  await expectFocus(opener);

  // Two ways to begin a task, by key from the button and through the command list. The names also
  // go into the typed text, so each round expects a different message.
  const starts = {
    async "linked task"() {
      await opener.press("Enter");
      await dialog.getByRole("textbox", { name: "Task name" }).fill("Cents");
      await page.keyboard.press("Enter");
    },
    async task() {
      await opener.focus();
      await page.keyboard.press("Control+Shift+K");
      await page.keyboard.type("task");
      await page.getByRole("option", { name: /task/ }).first().click();
      await dialog.getByRole("textbox", { name: "Task" }).fill("Round the prices");
      await button("Start task").click();
    },
  };
  for (const [kind, start] of Object.entries(starts)) {
    await start();
    await dialog.waitFor({ state: "hidden" });
    // These keys go to whatever has the focus, not to a chosen box. Finding the whole text in the
    // composer, with its leading space, shows that the focus was there from the first key.
    await page.keyboard.type(` and the ${kind}`);
    await expect.poll(() => box.inputValue()).toBe(` and the ${kind}`);
    await box.fill("");
  }
  expect(await page.locator("[data-strip=projects] [data-tab]").count()).toBe(2);
  expect(pageErrors).toEqual([]);
});
