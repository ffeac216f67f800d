import { existsSync } from "node:fs";
import { join } from "node:path";
import { generateCommitMessage } from "@main/commit-message/commit-message-generator";
import { appLog } from "@main/log/app-log";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { createRepo, git, writeFiles } from "@test/support/git";
import { startHost } from "@test/support/host";
import { freshHome } from "@test/support/sandbox";
import { expect, onTestFinished, test, vi } from "vitest";
import { isRunning } from "../engine/is-running";

async function changedProject(script: EngineScript, kind: "oru" | "quon" = "oru") {
  freshHome();
  const engine = installEngine(script);
  const repo = createRepo("repo", { "a.txt": "old\n", "b.txt": "old\n" });
  writeFiles(repo, { "a.txt": "first\n" });
  const { bridge, shell } = await startHost();
  await bridge.settings.save(engine.settings(kind));
  await bridge.workspace.setActive((await bridge.workspace.create("Project", repo)).id);
  const suggest = (request = {}) => bridge.git.generateCommitMessage({ force: false, ...request });
  return { engine, repo, bridge, shell, suggest };
}

const FAILED = { message: null, error: "generation-failed" };
const NOTHING = { message: null, error: null };

test("the engine sees what the commit would take, and is ended once it has answered", async () => {
  const { engine, repo, bridge, suggest } = await changedProject({
    oneShots: [{ text: "Subject: `Add a note`", linger: true, stderr: "x".repeat(2_000_000) }],
  });
  await bridge.settings.save({ defaultProvider: "acme", defaultModel: "small" });
  writeFiles(repo, { "b.txt": "not selected\n", "new.txt": "chosen\n", "other.txt": "not chosen\n" });

  const selection = { paths: ["a.txt", "new.txt", "other.txt"], newFiles: ["new.txt"] };
  expect(await suggest(selection)).toEqual({ message: "Add a note", error: null });
  const { pid, cwd, argv, received } = engine.oneShots()[0]!;
  expect(received[0]?.message).toContain("UNTRUSTED GIT DIFF =====\nChanged files (2):\na.txt\nnew.txt\n\n");
  expect(argv.slice(0, -1).join(" ")).toBe(
    "-p --mode json --no-session --no-tools --no-skills --no-prompt-templates --no-context-files " +
      "--provider acme --model small --thinking off --system-prompt",
  );
  expect([isRunning(pid), existsSync(cwd)]).toEqual([false, false]);
  expect(git(repo, "diff", "--cached")).toBe("");
});

test("a running conversation lends its model", async () => {
  const model = { provider: "live", id: "large" };
  const { engine, bridge, suggest } = await changedProject(
    { replies: { get_state: { data: { model } } } },
    "quon",
  );
  await bridge.oru.start();
  await suggest();
  expect(engine.oneShots()[0]?.argv.join(" ")).toContain("--no-lsp --provider live --model large");
});

test("one diff has one run until another is forced; a clean tree has none", async () => {
  const { engine, repo, suggest } = await changedProject({});
  const [first, second] = await Promise.all([suggest(), suggest()]);
  expect([second, await suggest()]).toEqual([first, first]);
  expect(engine.oneShots()).toHaveLength(1);
  await suggest({ force: true });
  git(repo, "restore", ".");
  expect(await suggest({ force: true })).toEqual(NOTHING);
  expect(engine.oneShots()).toHaveLength(2);
});

test("a changed diff, and a quit, cancel the run without a word in the log", async () => {
  const { engine, repo, shell, suggest } = await changedProject({ oneShots: [{ hold: "never" }] });
  const warn = vi.spyOn(appLog, "warn");
  const overtaken = suggest();
  await expect.poll(engine.oneShots).toHaveLength(1);
  writeFiles(repo, { "a.txt": "second\n" });
  const later = suggest();
  expect(await overtaken).toEqual(FAILED);
  await expect.poll(engine.oneShots).toHaveLength(2);

  shell.app.quit();
  expect([await later, await suggest()]).toEqual([FAILED, NOTHING]);
  expect(engine.oneShots().filter(({ pid, cwd }) => isRunning(pid) || existsSync(cwd))).toEqual([]);
  expect(warn).not.toHaveBeenCalledWith("git", expect.anything(), expect.anything());
});

test("a failure is logged without the engine's words, and is not remembered", async () => {
  const { engine, repo, bridge, suggest } = await changedProject({});
  const warn = vi.spyOn(appLog, "warn");
  for (const [run, reason] of [
    [{ exitCode: 1, stderr: "Bad key sk-123" }, "exit 1"],
    [{ text: "x".repeat(400_000) }, "output too large"],
  ] as const) {
    engine.script({ oneShots: [run] });
    expect(await suggest()).toEqual(FAILED);
    const detail = { engine: "oru", code: "generation-failed", reason };
    expect(warn).toHaveBeenLastCalledWith("git", "Commit message generation failed", detail);
  }
  freshHome();
  await bridge.settings.save({ oruExecutablePath: join(repo, "missing") });
  expect(await suggest()).toEqual({ message: null, error: "engine-unavailable" });
});

test("an engine that says nothing for a minute has timed out", async () => {
  const { engine } = await changedProject({ oneShots: [{ hold: "never" }] });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const run = generateCommitMessage("", { engine: "oru", selection: null }, new AbortController().signal);
  await expect.poll(engine.oneShots).toHaveLength(1);
  vi.advanceTimersByTime(60_000);
  await expect(run).rejects.toMatchObject({ code: "timed-out" });
});
