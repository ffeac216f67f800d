/*
 * Measures what the polling of git costs the host while large untracked files lie in the
 * repository. Each case makes a repository of 2,000 tracked files, changes the readme, adds its
 * logs and starts the app on it. Then 20 polls run one after another, each with three requests at
 * once, and the longest block of the host's event loop must stay below 50 ms.
 */
import { launchApp } from "@test/support/app";
import { createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { expect, it } from "vitest";
import { hostBlockMs, MEASURED_HOST } from "./timing";

const POLLS = 20;
const TRACKED_FILES = 2_000;
const LINE = "2026-01-02 03:04:05 GET /index.html 200\n";
/**
 * The line has 40 bytes and is repeated to fill the buffer, so 60 MB make 1.5 million lines.
 */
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
  // Written after the commit, so git sees these files as untracked.
  for (const [file, bytes] of Object.entries(sizes)) writeFiles(repo, { [file]: logOf(bytes) });
  // The real host: the fake transport copies a reply in one go, where the real one sends it in pieces.
  const app = await launchApp({ workspace: repo, env: MEASURED_HOST, ignoreNetwork: true });
  await expect
    .poll(() => app.page.evaluate(async () => (await oruDesktop.workspace.getActive())?.path))
    .toBe(repo);
  await app.page.locator("[data-view=project] h1").waitFor();

  // Asking resets the host's figure, so this answer is dropped: it holds the start of the app.
  await hostBlockMs(app);
  const start = performance.now();
  for (let poll = 0; poll < POLLS; poll++) {
    const dirtyFiles = await app.page.evaluate(async () => {
      const { git, files } = oruDesktop;
      const [status] = await Promise.all([git.status(), files.getGitStatus(), files.getDiff()]);
      return status.dirtyFiles;
    });
    // The readme and each new file: 1, 2 or 5.
    expect(dirtyFiles).toBe(1 + Object.keys(sizes).length);
  }
  const pollMs = (performance.now() - start) / POLLS;
  const blockedMs = await hostBlockMs(app);

  console.info(`git with ${label}: ${pollMs.toFixed(0)} ms a poll, longest block ${blockedMs} ms`);
  expect(blockedMs).toBeLessThan(50);
});
