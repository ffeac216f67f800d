/*
 * Plays the demo's main conversation in a temporary folder, from a sample project with failing
 * tests to a pull request. The environment of the prepared demo is set before the host starts, so
 * that the host runs with it. The project's own tests and git then show whether the scripted edit
 * really reached the disk.
 */
import { execFileSync } from "node:child_process";
import { startHost } from "@test/support/host";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { SUGGESTED_PROMPT } from "./demo-script.mjs";
import { prepareDemo } from "./prepare-demo.mjs";

test("the demo has a history, and its conversation really mends the sample project", async () => {
  const { project, env } = prepareDemo({ root: tempDir() });
  Object.assign(process.env, env);
  const run = (program: string, ...args: string[]) =>
    execFileSync(program, args, { cwd: project, encoding: "utf8" });
  // The sample must start out broken, or the passing run at the end would prove nothing.
  expect(() => run(process.execPath, "--test")).toThrow();

  const { bridge, workspaceManager } = await startHost();
  const workspace = await workspaceManager.createWorkspace("fairshare", project);
  expect((await bridge.session.list()).map(({ engine }) => engine)).toEqual(["oru", "oru", "quon", "oru"]);
  let questions = 0;
  bridge.onEvent((event) => {
    if (event.type !== "extension_ui_request" || event.method !== "confirm") return;
    questions += 1;
    void bridge.ui.respondConfirm(event.id, true);
  });
  const { runtimeId } = await bridge.session.launchTask({
    workspaceId: workspace.id,
    prompt: SUGGESTED_PROMPT,
  });
  await expect
    .poll(() => workspaceManager.tabs.find(runtimeId)?.snapshot()?.activity, { timeout: 45_000 })
    .toBe("completed");

  // One confirmation is for the edit and one for the test command.
  expect(questions).toBe(2);
  // A blank before the M means that the file is changed but not staged.
  expect(run("git", "status", "--short")).toContain(" M src/split.js\n");
  expect(() => run(process.execPath, "--test")).not.toThrow();
  expect((await bridge.git.generateCommitMessage({ force: false })).message).toBe(
    "fix: hand out left-over cents when splitting",
  );

  await bridge.git.commit({ message: "Mend the split" });
  await bridge.git.push();
  expect((await bridge.git.createPullRequest({ title: "Mend the split", body: "" })).url).toMatch(/pull\/1$/);
});
