/*
 * Ends the host by signal while an engine, a commit hook, a shell and a background job are all
 * running, and expects each of its descendants to disappear. The order matters: everything must
 * have started before the list of processes is taken, and the list must be taken before the
 * signal.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { addHook, createRepo, writeFiles } from "@test/support/git";
import { commandLineOf, descendantsOf, isRunning } from "@test/support/processes";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it.each([
  ["SIGTERM", "ignores it", true],
  ["SIGKILL", "ignores it", true],
  ["SIGKILL", "orphans its helper", false],
] as const)("no process is left after %s, with an engine that %s", async (signal, _, ignoreTerm) => {
  const { home } = freshHome();
  const marks = tempDir();
  // Ignores the polite signals first and leaves its mark after that, so a mark means that the
  // process is already stubborn. The long sleep outlasts the test.
  const resist = (name: string) => `trap '' TERM HUP INT; touch ${join(marks, name)}; sleep 600`;
  const workspace = createRepo();
  writeFiles(workspace, { "README.md": "Changed\n" });
  addHook(workspace, "pre-commit", resist("hook"));
  const engine = installEngine({ start: { ignoreTerm, helper: true } });
  const app = await launchApp({ home, workspace, settings: engine.settings("quon") });

  await app.page.evaluate(
    async (input) => {
      const { oru, git, terminal, workspace } = window.oruDesktop;
      const { id } = (await workspace.getActive())!;
      await oru.start();
      await terminal.start(id);
      await terminal.input(id, input);
      // Not awaited, because the hook keeps the commit from finishing.
      git.commit({ message: "Never done" }).catch(() => {});
    },
    `(${resist("job")}) & ${resist("shell")}\n`,
  );
  for (const name of ["hook", "job", "shell"])
    await expect.poll(() => existsSync(join(marks, name))).toBe(true);

  const pids = descendantsOf(app.process.pid!);
  // Makes sure that the engine's own children are in the list, or their survival would go
  // unnoticed.
  expect(pids).toEqual(expect.arrayContaining(engine.processes().flatMap(({ children }) => children)));
  app.process.kill(signal);
  await app.exited;
  // Mapped to command lines, so that a failure names what is still running.
  await expect.poll(() => pids.filter(isRunning).map(commandLineOf)).toEqual([]);
});
