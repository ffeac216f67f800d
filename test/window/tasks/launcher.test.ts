/*
 * Launches tasks from the New task dialog, first in the project's own folder and then in a Git
 * worktree, with a scripted engine as the agent. What the engine's processes received, and the
 * folders they ran in, show where each prompt ended up. A launch that fails in between must leave
 * the dialog and its text in place for another try.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { installEngine } from "@test/support/engine";
import { createRepo, git, writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { openProject, runCommand } from "../sessions/open-project";

test("a task is launched in its project and in a worktree, and one that is refused keeps its text", async () => {
  const [home, repo] = [tempDir("home"), createRepo("shop")];
  const engine = installEngine({}, { home });
  const { page, button, thread, pageErrors } = await openProject(engine, { home, workspace: repo });
  const dialog = page.getByRole("dialog", { name: "New task" });
  const task = dialog.getByRole("textbox", { name: "Task" });
  const isolated = dialog.getByRole("checkbox", { name: /^Use an isolated Git worktree/ });
  // Matches the whole message, so it also proves the trimming: "  Count the stock\n" must arrive
  // as "Count the stock".
  const folderOf = (prompt: string) =>
    engine.processes().find(({ received }) => received.some(({ message }) => message === prompt))?.cwd;

  await runCommand(page, "task");
  await task.fill(" \n ");
  await task.press("Control+Enter");
  expect(await button("Start task").isDisabled()).toBe(true);
  await task.fill("  Count the stock\n");
  // Escape must not close a dialog that holds text, as the next key press still needs its text
  // box.
  await page.keyboard.press("Escape");
  await task.press("Control+Enter");
  await thread.getByText("You said: Count the stock").waitFor();
  expect(folderOf("Count the stock")).toBe(repo);

  await runCommand(page, "task");
  expect(await task.inputValue()).toBe("");
  await task.fill("Review https://github.com/acme/shop/pull/7");
  await isolated.check();
  await button("Start task").click();
  await dialog.getByRole("alert").getByText("Task launch error:").waitFor();
  expect(await task.inputValue()).toContain("pull/7");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // Left uncommitted, so a worktree made from the last commit lacks it and the thread has to say
  // so.
  writeFiles(repo, { "prices.txt": "9.995\n" });
  // The worktree box is still ticked from the failed launch.
  await task.fill("Round the prices");
  await button("Start task").click();
  await thread.getByText("You said: Round the prices").waitFor();
  await thread.getByText("This tab starts from the last commit.").waitFor();
  expect(await dialog.count()).toBe(0);
  expect(git(folderOf("Round the prices")!, "branch", "--show-current")).toMatch(/^oru\/round-the-prices-/);
  expect(git(repo, "branch", "--show-current")).toBe("main");

  // Begun from that task's tab, the next one would have its commits.
  await runCommand(page, "task");
  const project = dialog.getByRole("combobox", { name: "Project" }).locator("option:checked");
  expect(await project.textContent()).not.toBe("shop");
  // Asking for a worktree moves the choice back to the project itself.
  await isolated.check();
  expect(await project.textContent()).toBe("shop");
  expect(pageErrors).toEqual([]);
});
