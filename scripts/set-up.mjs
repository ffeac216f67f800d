// Brings a fresh clone to where it can run. Nothing here may import a package.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { isBuilt } from "./builds.mjs";
import { takeLock } from "./lock.mjs";
import { needsOfPackages, needsOfWindow } from "./needs.mjs";
import { INSTALL_STAMP, isWindows, ROOT } from "./project.mjs";
import { finishStep, runStep } from "./run-step.mjs";
import { meetNeeds } from "./system-packages.mjs";

const LOCK = join(ROOT, ".set-up.lock");
const PACKAGES = join(ROOT, "node_modules");
const UNFINISHED = "unfinished";

const NATIVE_PACKAGES = ["better-sqlite3", "node-pty"];
const USE_NATIVE_CODE = `new (require("better-sqlite3"))(":memory:"); require("node-pty");`;

/** Does what isn't done yet. One start does it, and others wait for that. */
async function ensure(isDone, work) {
  if (isDone()) return;
  await nameRefusedWrites(async () => {
    const release = await takeLock(LOCK, () => console.log("Waiting for another start to set this up."));
    if (!isDone()) await work();
    release();
  });
}

/** Ends the script with the place that may not be written, be it the whole folder or what root once installed in it. */
export async function nameRefusedWrites(work) {
  try {
    await work();
  } catch (error) {
    if (!["EACCES", "EPERM", "EROFS"].includes(error.code)) throw error;
    console.error(
      `Morlex Oru is set up in its own folder, and you may not write ${error.path}. ` +
        "Make all of the folder yours, or copy it to where you may write, then try again.",
    );
    process.exit(1);
  }
}

const readInstallStamp = () => (existsSync(INSTALL_STAMP) ? readFileSync(INSTALL_STAMP, "utf8") : "");

/** Replaced, not changed: copies of this folder may share the file. */
function writeInstallStamp(text) {
  const file = `${INSTALL_STAMP}-new`;
  writeFileSync(file, text);
  renameSync(file, INSTALL_STAMP);
}

function wantedInstallStamp() {
  const lock = readFileSync(join(ROOT, "package-lock.json"));
  const { platform, arch, versions } = process;
  return `${createHash("sha256").update(lock).digest("hex")} ${platform} ${arch} ${versions.modules}`;
}

const isInstalled = () => readInstallStamp() === wantedInstallStamp();

/** Native code is compiled on all cores and, where this Node has its headers with it, without a download. */
function compilerSettings() {
  const nodeDir = dirname(dirname(process.execPath));
  const hasHeaders = existsSync(join(nodeDir, "include/node/node.h"));
  return { JOBS: "max", ...(hasHeaders && { npm_config_nodedir: nodeDir }) };
}

async function runNpm(...args) {
  // npm is a command script on Windows, which only a shell can start.
  const options = { shell: isWindows, env: { ...compilerSettings(), ...process.env } };
  const status = await finishStep("npm", args, options);
  if (status === 0) return;
  // When npm fails by itself, it puts everything back as it was.
  if (status !== null) writeInstallStamp("");
  process.exit(status ?? 1);
}

const runsNativeCode = (stdio) =>
  spawnSync(process.execPath, ["--eval", USE_NATIVE_CODE], { cwd: ROOT, stdio }).status === 0;

/** With an empty cache, since npm would otherwise answer from it. A small package of ours will do. */
async function reachesRegistry() {
  const cache = mkdtempSync(join(tmpdir(), "oru-npm-"));
  // A slow registry must not pass for none: the installation would then fail for want of packages.
  const patience = ["--fetch-retries=3", "--fetch-retry-mintimeout=1000", "--fetch-timeout=20000"];
  const quiet = ["--logs-max=0", "--loglevel=error", "--no-update-notifier"];
  const args = ["view", "registry-url", "version", `--cache=${cache}`, ...patience, ...quiet];
  const status = await finishStep("npm", args, { shell: isWindows, stdio: ["ignore", "ignore", "inherit"] });
  rmSync(cache, { recursive: true, force: true });
  if (status === null) process.exit(1);
  return status === 0;
}

/**
 * The stamp stays, so that this too can be interrupted. It may take long, and so doesn't block: the lock of a blocked
 * process counts as abandoned.
 */
async function removePackages() {
  const paths = readdirSync(PACKAGES).map((name) => join(PACKAGES, name));
  for (const path of paths) if (path !== INSTALL_STAMP) await rm(path, { recursive: true });
}

const needsToInstall = () => (isInstalled() ? [] : needsOfPackages());

async function installPackages() {
  console.log("Installing packages; this takes a minute or two, once.");
  const isOnline = await reachesRegistry();
  if (!isOnline) {
    console.log(
      "npm can't reach its registry. It now looks for what it has kept of earlier installations. " +
        "If that isn't enough, try again once there is a network.",
    );
  }
  // npm takes a package for installed when it finds the beginning of it.
  if (readInstallStamp() === UNFINISHED) await removePackages();
  mkdirSync(PACKAGES, { recursive: true });
  writeInstallStamp(UNFINISHED);
  // A package of the page's asks for a newer Node, which it doesn't need in a browser; npm's warning would only worry.
  const quiet = ["--no-audit", "--no-fund", "--loglevel=error"];
  const source = isOnline ? [] : ["--offline"];
  await runNpm("install", "--no-save", "--include=dev", "--include=optional", ...quiet, ...source);

  // Compiled for another Node, or not at all where npm is told to ignore scripts.
  if (!runsNativeCode("ignore")) await runNpm("rebuild", "--ignore-scripts=false", ...NATIVE_PACKAGES);
  if (!runsNativeCode("inherit")) process.exit(1);
  writeInstallStamp(wantedInstallStamp());
}

export async function ensurePackages() {
  await meetNeeds(needsToInstall());
  await ensure(isInstalled, installPackages);
}

/** First of all, so that everything missing is named at once, with what else the caller needs. */
export async function ensurePrograms(/** @type {import("./system-packages.mjs").Need[]} */ ...others) {
  await meetNeeds([...needsOfWindow(), ...needsToInstall(), ...others]);
}

/** Builds in a process of its own, so that the bundler's memory doesn't stay with the host. */
export const ensureBuild = () => ensure(isBuilt, () => runStep(process.execPath, ["scripts/build-out.mjs"]));
