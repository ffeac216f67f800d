import { monitorEventLoopDelay } from "node:perf_hooks";
import { encodeValue } from "@shared/shell/wire-values";
import { createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { startHost } from "@test/support/host";
import { expect, it } from "vitest";

const POLLS = 20;
const TRACKED_FILES = 2_000;
const LINE = "2026-01-02 03:04:05 GET /index.html 200\n";
const logOf = (bytes: number) => Buffer.alloc(bytes, LINE);

it.for([
  ["no new file", "plain", {}],
  ["a new file of 60 MB", "dump", { "dump.log": 60e6 }],
  ["four new files of 2 MB", "logs", { "a.log": 2e6, "b.log": 2e6, "c.log": 2e6, "d.log": 2e6 }],
] as const)("the git bar polls and the diff is read, with %s", async ([label, name, sizes]) => {
  const github = fakeGitHub();
  const repo = createRepo(name);
  writeFiles(
    repo,
    Object.fromEntries(Array.from({ length: TRACKED_FILES }, (_, n) => [`src/${n % 50}/${n}.ts`, `${n}\n`])),
  );
  git(repo, "add", ".");
  git(repo, "commit", "--quiet", "-m", "Add the sources");
  git(repo, "switch", "--create", "topic");
  github.publish(repo);
  writeFiles(repo, { "README.md": "Changed\n" });
  for (const [file, bytes] of Object.entries(sizes)) writeFiles(repo, { [file]: logOf(bytes) });
  const { bridge } = await startHost();
  await bridge.workspace.setActive((await bridge.workspace.create("Project", repo)).id);

  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  const start = performance.now();
  for (let poll = 0; poll < POLLS; poll++) {
    const replies = await Promise.all([
      bridge.git.status(),
      bridge.files.getGitStatus(),
      bridge.files.getDiff(),
    ]);
    // The real transport would have done this.
    encodeValue(replies);
    expect(replies[0].dirtyFiles).toBe(1 + Object.keys(sizes).length);
  }
  const pollMs = (performance.now() - start) / POLLS;
  const blockedMs = delay.max / 1e6;
  delay.disable();

  console.info(`git with ${label}: ${pollMs.toFixed(0)} ms a poll, longest block ${blockedMs.toFixed(1)} ms`);
  expect(blockedMs).toBeLessThan(50);
});
