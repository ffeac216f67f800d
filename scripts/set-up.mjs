// Brings a fresh clone to where it can run. Nothing here may import a package.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { findBrowsers } from "../src/main/shell/browser/find-browser.mjs";
import { isBuilt } from "./builds.mjs";
import { takeLock } from "./lock.mjs";
import { INSTALL_STAMP, ROOT } from "./project.mjs";
import { finishStep, runStep } from "./run-step.mjs";
import { hasProgram, requireSystemPackages } from "./system-packages.mjs";

const LOCK = join(ROOT, ".set-up.lock");
const PACKAGES = join(ROOT, "node_modules");
const UNFINISHED = "unfinished";

const NATIVE_PACKAGES = ["better-sqlite3", "node-pty"];
const USE_NATIVE_CODE = `new (require("better-sqlite3"))(":memory:"); require("node-pty");`;

/** Does what isn't done yet. One start does it, and others wait for that. */
async function ensure(isDone, work) {
  if (isDone()) return;
  const release = await takeLock(LOCK, () => console.log("Waiting for another start to set this up."));
  if (!isDone()) await work();
  release();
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
  const options = { shell: process.platform === "win32", env: { ...compilerSettings(), ...process.env } };
  const status = await finishStep("npm", args, options);
  if (status === 0) return;
  // When npm fails by itself, it puts everything back as it was.
  if (status !== null) writeInstallStamp("");
  process.exit(status ?? 1);
}

const runsNativeCode = (stdio) =>
  spawnSync(process.execPath, ["--eval", USE_NATIVE_CODE], { cwd: ROOT, stdio }).status === 0;

function missingCompilers() {
  if (process.platform !== "linux" || isInstalled()) return [];
  return ["python3", "make", "g++"].filter((program) => !hasProgram(program));
}

/**
 * The stamp stays, so that this too can be interrupted. It may take long, and so doesn't block: the lock of a blocked
 * process counts as abandoned.
 */
async function removePackages() {
  const paths = readdirSync(PACKAGES).map((name) => join(PACKAGES, name));
  for (const path of paths) if (path !== INSTALL_STAMP) await rm(path, { recursive: true });
}

async function installPackages() {
  console.log("Installing packages; this takes a minute or two, once.");
  // npm takes a package for installed when it finds the beginning of it.
  if (readInstallStamp() === UNFINISHED) await removePackages();
  mkdirSync(PACKAGES, { recursive: true });
  writeInstallStamp(UNFINISHED);
  // A package of the page's asks for a newer Node, which it doesn't need in a browser; npm's warning would only worry.
  const quiet = ["--no-audit", "--no-fund", "--loglevel=error"];
  await runNpm("install", "--no-save", "--include=dev", "--include=optional", ...quiet);

  // Compiled for another Node, or not at all where npm is told to ignore scripts.
  if (!runsNativeCode("ignore")) await runNpm("rebuild", "--ignore-scripts=false", ...NATIVE_PACKAGES);
  if (!runsNativeCode("inherit")) process.exit(1);
  writeInstallStamp(wantedInstallStamp());
}

export async function ensurePackages() {
  requireSystemPackages(missingCompilers(), "Two packages with native code have to be compiled.");
  await ensure(isInstalled, installPackages);
}

/** First of all: one command then names all that is missing of the system's. */
export function ensureBrowser() {
  if (findBrowsers().length > 0) return;
  const reason = "Morlex Oru needs Chromium, Chrome or Edge for its window.";
  if (process.platform === "linux") {
    requireSystemPackages(["chromium", ...missingCompilers()], reason);
    return;
  }
  const command =
    process.platform === "darwin" ? "brew install --cask google-chrome" : "winget install Google.Chrome";
  console.error(`${reason} Install one with:\n  ${command}`);
  process.exit(1);
}

/** Builds in a process of its own, so that the bundler's memory doesn't stay with the host. */
export const ensureBuild = () => ensure(isBuilt, () => runStep(process.execPath, ["scripts/build-out.mjs"]));
