// What a start needs that isn't in the project, as far as it is missing.
import { spawnSync } from "node:child_process";
import { findBrowsers } from "../src/main/shell/browser/find-browser.mjs";
import { isOlder } from "./node-version.mjs";
import { isWindows } from "./project.mjs";
import { hasProgram } from "./system-packages.mjs";

/** Distributions pack an older one with a Node that is new enough. It doesn't understand our package.json. */
const OLDEST_NPM = "10";

/** @returns {import("./system-packages.mjs").Need[]} */
export function needsOfPackages() {
  const needs = [];
  const compilers = process.platform === "linux" ? ["python3", "make", "g++"] : [];
  const packages = compilers.filter((program) => !hasProgram(program));
  const reason = "Two packages with native code have to be compiled.";
  if (packages.length > 0) needs.push({ reason, packages });

  const npm = spawnSync("npm", ["--version"], { encoding: "utf8", shell: isWindows });
  if (npm.status !== 0) {
    needs.push({ reason: "npm is missing; it comes with Node from https://nodejs.org." });
  } else if (isOlder(npm.stdout, OLDEST_NPM)) {
    const reason = `The packages need npm ${OLDEST_NPM} or later, and this is ${npm.stdout.trim()}.`;
    // The shell would go on with the old one.
    needs.push({ reason, command: `sudo npm install --global npm@${OLDEST_NPM} && hash -r` });
  }
  return needs;
}

/** @returns {import("./system-packages.mjs").Need[]} */
export function needsOfWindow() {
  if (findBrowsers().length > 0) return [];
  const named = process.env.ORU_DESKTOP_BROWSER;
  if (named) {
    const reason = `ORU_DESKTOP_BROWSER names ${named}, where there is no browser. Correct it or unset it.`;
    return [{ reason }];
  }
  const reason = "Morlex Oru needs Chromium, Chrome or Edge for its window.";
  if (process.platform === "darwin") return [{ reason, command: "brew install --cask google-chrome" }];
  if (isWindows) return [{ reason, command: "winget install Google.Chrome" }];
  return [{ reason, packages: ["chromium"] }];
}
