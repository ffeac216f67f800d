/*
 * Makes a worktree tab and a linked task over two repositories through the page's bridge, and
 * follows both across a restart to their removal.
 */
import { existsSync } from "node:fs";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { createRepo } from "@test/support/git";
import { freshHome } from "@test/support/sandbox";
import { expect, test } from "vitest";

test("a worktree tab and a linked task made in the page get engines and come back after a restart", async () => {
  const { home } = freshHome();
  const engine = installEngine();
  const repos = { app: createRepo("app"), api: createRepo("api") };
  const app = await launchApp({ home, workspace: repos.app });

  const tabs = await app.page.evaluate(async ({ app, api }) => {
    const { workspace, repoSets, linkedTask } = window.oruDesktop;
    const set = await repoSets.save({
      name: "Shop",
      members: [
        { name: "app", sourcePath: app, role: "main" },
        { name: "api", sourcePath: api, role: "linked" },
      ],
    });
    return [
      await workspace.createTab({ name: "Try" }),
      await linkedTask.create({ setId: set.id, mode: "isolated" }),
    ];
  }, repos);
  const folders = tabs.map(({ path }) => path);
  // Other engines may run as well and the order is open, so the two folders only have to be among
  // them.
  await expect.poll(() => engine.processes().map(({ cwd }) => cwd)).toEqual(expect.arrayContaining(folders));

  const { page } = await app.restart();
  // The ids date from before the restart, so the removals work only if both came back under them.
  const removals = await page.evaluate(
    (ids) => Promise.all(ids.map((id) => window.oruDesktop.workspace.remove(id))),
    tabs.map(({ id }) => id),
  );
  expect(removals).toEqual([{ worktreeRemoved: true }, { worktreeRemoved: true }]);
  // Checks the disk too, not just the answers.
  expect(folders.some((folder) => existsSync(folder))).toBe(false);
});
