// Brings a fresh clone to where it can run. Nothing here may import a package.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { findBrowser } from "../src/main/shell/browser/find-browser.mjs";
import { BUILD_STAMP, ROOT } from "./project.mjs";
import { hasProgram, requireSystemPackages } from "./system-packages.mjs";

const INSTALL_STAMP = join(ROOT, "node_modules/.installed");

/** Runs a step in view of the user and ends this script when it fails. */
export function runStep(program, args, options = {}) {
  const { status } = spawnSync(program, args, { cwd: ROOT, stdio: "inherit", ...options });
  if (status !== 0) process.exit(status ?? 1);
}

/** Native code is compiled on all cores and, where this Node has its headers with it, without a download. */
function compilerSettings() {
  const nodeDir = dirname(dirname(process.execPath));
  const hasHeaders = existsSync(join(nodeDir, "include/node/node.h"));
  return { JOBS: "max", ...(hasHeaders && { npm_config_nodedir: nodeDir }) };
}

export function ensurePackages() {
  const wanted = createHash("sha256")
    .update(readFileSync(join(ROOT, "package-lock.json")))
    .update(process.versions.modules)
    .digest("hex");
  if (existsSync(INSTALL_STAMP) && readFileSync(INSTALL_STAMP, "utf8") === wanted) return;

  if (process.platform === "linux") {
    const missing = ["python3", "make", "g++"].filter((program) => !hasProgram(program));
    requireSystemPackages(missing, "Two packages with native code have to be compiled.");
  }
  console.log("Installing packages; this takes a minute or two, once.");
  // A package of the page's asks for a newer Node, which it doesn't need in a browser; npm's warning would only worry.
  const quiet = ["--no-audit", "--no-fund", "--loglevel=error"];
  // npm is a command script on Windows, which only a shell can start.
  runStep("npm", ["install", "--no-save", "--include=dev", ...quiet], {
    shell: process.platform === "win32",
    env: { ...compilerSettings(), ...process.env },
  });
  writeFileSync(INSTALL_STAMP, wanted);
}

export function ensureBrowser() {
  if (findBrowser()) return;
  if (process.platform === "linux") {
    requireSystemPackages(["chromium"], "Morlex Oru needs Chromium, Chrome or Edge for its window.");
    return;
  }
  const command =
    process.platform === "darwin" ? "brew install --cask google-chrome" : "winget install Google.Chrome";
  console.error(`Morlex Oru needs Chromium, Chrome or Edge for its window. Install one with:\n  ${command}`);
  process.exit(1);
}

function isBuilt() {
  const builtAt = statSync(BUILD_STAMP, { throwIfNoEntry: false })?.mtimeMs;
  if (builtAt === undefined) return false;
  const inside = (folder) =>
    readdirSync(join(ROOT, folder), { recursive: true }).map((name) => join(folder, name));
  const folders = ["src", "packages", "scripts"];
  const sources = ["package.json", "package-lock.json", ...folders.flatMap(inside)];
  return sources.every((source) => statSync(join(ROOT, source)).mtimeMs < builtAt);
}

/** Builds in a process of its own, so that the bundler's memory doesn't stay with the host. */
export function ensureBuild() {
  if (!isBuilt()) runStep(process.execPath, ["scripts/build-out.mjs"]);
}
