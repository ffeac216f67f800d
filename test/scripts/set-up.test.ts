/*
 * Starts the set-up scripts in clones, alone, at once or interrupted, and judges them by exit
 * status, output and the log of npm's commands. Files such as `slow` or `offline` are written
 * before a start, because npm looks for them as it runs.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { processesNaming } from "@test/support/processes";
import { expect, test } from "vitest";
import { freshClone } from "./fresh-clone";

const INSTALL = `import { ensurePackages } from "./scripts/set-up.mjs"; await ensurePackages();`;

function clone() {
  const { root, npm, run } = freshClone();
  const at = (path: string) => join(root, path);
  // Takes the first word of each logged line, so "install" stands for the command with all its
  // options. Asking for the version or for `view` isn't logged.
  const npmCalls = () => readFileSync(at("npm.calls"), "utf8").match(/^\w+/gm);
  return { at, npm, npmCalls, run, install: () => run(INSTALL) };
}

test("packages count as installed once their native code runs, and are installed once for two starts", async () => {
  const { install, npmCalls } = clone();
  const starts = [install(), install()];
  expect(await Promise.all(starts.map(({ ended }) => ended))).toEqual([0, 0]);
  // Two processes, but one installation. The rebuild follows because the native package throws
  // when it is first loaded.
  expect(npmCalls()).toEqual(["install", "rebuild"]);
  expect(await install().ended).toBe(0);
  expect(npmCalls()).toHaveLength(2);
});

test("an interrupted installation ends with its start, and the next one begins anew", async () => {
  const { at, npm, install, npmCalls } = clone();
  writeFileSync(at("slow"), "");
  const { child, ended } = install();
  await expect.poll(() => existsSync(at("node_modules/half"))).toBe(true);
  // Marks the half-finished package, to show later that it was removed and not installed over.
  writeFileSync(at("node_modules/half/old"), "");
  child.kill("SIGINT");
  expect(await ended).toBe(1);
  // The signal goes to the start alone, and this npm ignores SIGINT, so the start has to see to it
  // that npm ends too.
  expect(processesNaming(npm)).toEqual([]);

  rmSync(at("slow"));
  expect(await install().ended).toBe(0);
  expect(existsSync(at("node_modules/half/old"))).toBe(false);
  // The first "install" is the interrupted one, which never came to a rebuild.
  expect(npmCalls()).toEqual(["install", "install", "rebuild"]);
});

test("an interruption while the remains of another one are removed leaves none for good", async () => {
  const { at, install } = clone();
  // So many folders that removing them takes long enough to be interrupted.
  const remains = Array.from({ length: 500 }, (_, index) => at(`node_modules/package-${index}`));
  for (const folder of remains) mkdirSync(folder, { recursive: true });
  writeFileSync(at("node_modules/.installed"), "unfinished");
  const { child, ended } = install();
  // Looks every millisecond until one folder is gone, so the signal comes once the removal has
  // begun.
  await expect.poll(() => remains.every(existsSync), { interval: 1 }).toBe(false);
  child.kill("SIGINT");
  await ended;

  expect(await install().ended).toBe(0);
  expect(remains.filter(existsSync)).toEqual([]);
});

test("all that is missing is named at once, before anything is installed", async () => {
  const { at, run } = clone();
  writeFileSync(at("old"), "");
  // The variable is set before a dynamic import. A static one would be evaluated first, whatever
  // its place in the code.
  const { ended, output } = run(`process.env.ORU_DESKTOP_BROWSER = "/nowhere/browser";
    const { ensurePrograms } = await import("./scripts/set-up.mjs");
    await ensurePrograms({ reason: "And this.", command: "get this" });`);
  expect(await ended).toBe(1);
  // The reasons come in one message, followed by the commands to run, the caller's own reason and
  // command last.
  expect(output()).toMatch(
    /^ORU_DESKTOP_BROWSER names \/nowhere\/browser, .* this is 9\.2\.0\. And this\. Run this, .*\n {2}sudo npm .*\n {2}get this\n$/,
  );
  expect(existsSync(at("node_modules"))).toBe(false);
});

test("without a network, npm is only let look for what it has kept", async () => {
  const { at, install } = clone();
  writeFileSync(at("offline"), "");
  const { ended, output } = install();
  expect(await ended).toBe(0);
  expect(output()).toContain("npm can't reach its registry.");
  expect(readFileSync(at("npm.calls"), "utf8")).toMatch(/^install .*--offline/);
});

// 20.9.0 is the telling case: compared as text, "9" would come after "19" and pass.
test.each([
  ["18.20.4", 1],
  ["20.9.0", 1],
  ["20.19.0", 0],
])("Node %s is told apart before anything is installed", async (version, status) => {
  const { run } = freshClone();
  // Replaced before the import, since the check runs as the module loads. An accepted version must
  // print nothing.
  const { ended, output } = run(`const versions = { ...process.versions, node: "${version}" };
    Object.defineProperty(process, "versions", { value: versions });
    await import("./scripts/project.mjs");`);
  expect(await ended).toBe(status);
  expect(output()).toMatch(status ? /needs Node 20\.19 or later, and this is/ : /^$/);
});
