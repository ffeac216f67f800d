// npm test: floors, format, lint, types and every test. Arguments go to vitest, as in `npm test -- test/git`.
import { spawnSync } from "node:child_process";
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, relative } from "node:path";
import { checkFloors } from "./floors.mjs";
import { packageCommand, ROOT } from "./project.mjs";
import { ensurePackages, ensurePrograms } from "./set-up.mjs";
import { hasProgram, tryInstallSystemPackages } from "./system-packages.mjs";

/** Program and its package. */
const TOOLS = { git: "git", ps: "procps", openssl: "openssl" };
/** The tests of a real desktop are skipped where these can't be had. */
const DESKTOP_TOOLS = {
  Xvfb: "xvfb",
  openbox: "openbox",
  xdotool: "xdotool",
  wmctrl: "wmctrl",
  xprop: "x11-utils",
  zenity: "zenity",
  "dbus-daemon": "dbus",
  "gnome-keyring-daemon": "gnome-keyring",
};

const passes = (...args) => spawnSync(process.execPath, args, { cwd: ROOT, stdio: "inherit" }).status === 0;

/** Each test that passed only at its second try, with what failed the first one. */
function secondTries({ testResults = [] }) {
  return testResults.flatMap(({ name, assertionResults }) =>
    assertionResults
      .filter(({ status, failureMessages }) => status === "passed" && failureMessages.length > 0)
      .map(({ fullName, failureMessages }) => `${relative(ROOT, name)} > ${fullName}\n${failureMessages[0]}`),
  );
}

function runTests(args) {
  const folder = mkdtempSync(join(tmpdir(), "oru-report-"));
  const file = join(folder, "report.json");
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${file}`];
  const ok = passes(packageCommand("vitest", "vitest"), "run", ...reporters, ...args);
  const report = existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : {};
  rmSync(folder, { recursive: true });
  // A file that doesn't load, or an error outside any test, fails the run without failing a test.
  const failed = Math.max(report.numFailedTests ?? 0, ok ? 0 : 1);
  return { passed: report.numPassedTests ?? 0, failed, secondTries: secondTries(report) };
}

function missingPackages(tools) {
  if (process.platform !== "linux") return [];
  return Object.entries(tools).flatMap(([program, name]) => (hasProgram(program) ? [] : [name]));
}

const packages = missingPackages(TOOLS);
const reason = "The tests work on real repositories, processes and certificates.";
await ensurePrograms(...(packages.length > 0 ? [{ reason, packages }] : []));
await ensurePackages();
await tryInstallSystemPackages(missingPackages(DESKTOP_TOOLS));

const upward = checkFloors();
for (const refusal of upward) console.log(refusal);
const checks = [
  upward.length === 0,
  passes(packageCommand("@biomejs/biome", "biome"), "check", "--error-on-warnings"),
  passes("scripts/typecheck.mjs"),
];
const tests = runTests(process.argv.slice(2));
const failed = tests.failed + checks.filter((ok) => !ok).length;

for (const test of tests.secondTries) console.log(`Needed a second try, so look for a race: ${test}\n`);
console.log(`${tests.passed} passed, ${failed} failed`);
process.exitCode = failed === 0 ? 0 : 1;
