// Plain JavaScript: the set-up scripts import this before anything is installed or built.
import { accessSync, closeSync, constants, openSync, readSync, realpathSync, statSync } from "node:fs";
import { delimiter, join } from "node:path";

const COMMANDS = [
  "chromium",
  "chromium-browser",
  "google-chrome-stable",
  "google-chrome",
  "microsoft-edge-stable",
  "microsoft-edge",
];
const MAC_APPLICATIONS = ["Chromium", "Google Chrome", "Microsoft Edge"];
const WINDOWS_PROGRAMS = [
  "Chromium\\Application\\chrome.exe",
  "Google\\Chrome\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
];

/** The command of a snap, whose name is the snap's. */
const SNAP_COMMAND = /(?:\/[^\s"'$]+)?\/snap\/bin\/([\w-]+)/;
const SCRIPT_BYTES = 4096;

/**
 * @typedef {object} InstalledBrowser
 * @property {string} program
 * @property {string} [snap] The name of the snap that it is, if it is one.
 */

/** @param {string} path */
function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** @param {string} path */
function beginningOf(path) {
  const bytes = Buffer.alloc(SCRIPT_BYTES);
  try {
    const file = openSync(path, "r");
    const length = readSync(file, bytes);
    closeSync(file);
    return bytes.toString("latin1", 0, length);
  } catch {
    return "";
  }
}

/**
 * Ubuntu has a script in place of its browser, which leads to the snap or, where that is missing, only says so.
 *
 * @param {string} program
 * @returns {InstalledBrowser[]}
 */
function browserAt(program) {
  if (!isProgram(program)) return [];
  const [command, snap] = SNAP_COMMAND.exec(program) ?? SNAP_COMMAND.exec(beginningOf(program)) ?? [];
  return command && !isProgram(command) ? [] : [{ program, snap }];
}

/**
 * @param {string} command
 * @param {NodeJS.ProcessEnv} env
 */
function onPath(command, env) {
  const folders = (env.PATH ?? "").split(delimiter).filter(Boolean);
  return folders.map((folder) => join(folder, command));
}

/** @param {NodeJS.ProcessEnv} env */
function usualPlaces(env) {
  if (process.platform === "darwin") {
    const folders = ["/Applications", join(env.HOME ?? "/", "Applications")];
    return MAC_APPLICATIONS.flatMap((name) =>
      folders.map((folder) => join(folder, `${name}.app/Contents/MacOS`, name)),
    );
  }
  if (process.platform === "win32") {
    const folders = [env.LOCALAPPDATA, env.PROGRAMFILES, env["PROGRAMFILES(X86)"]];
    return WINDOWS_PROGRAMS.flatMap((program) =>
      folders.flatMap((folder) => (folder ? [join(folder, program)] : [])),
    );
  }
  return COMMANDS.flatMap((command) => onPath(command, env));
}

/**
 * The browsers that may show the window, in the order to try them: the one that `ORU_DESKTOP_BROWSER` names, else every
 * installed Chromium, Chrome and Edge, snaps last. A named browser that is missing is not replaced by another.
 *
 * @param {NodeJS.ProcessEnv} [env]
 * @returns {InstalledBrowser[]}
 */
export function findBrowsers(env = process.env) {
  const named = env.ORU_DESKTOP_BROWSER;
  if (named) return (/[\\/]/.test(named) ? [named] : onPath(named, env)).flatMap(browserAt).slice(0, 1);
  // One browser has several commands, and may stand in several folders of the PATH.
  const found = new Map();
  for (const browser of usualPlaces(env).flatMap(browserAt)) {
    const identity = browser.snap ?? realpathSync(browser.program);
    if (!found.has(identity)) found.set(identity, browser);
  }
  return [...found.values()].sort((a, b) => Number(Boolean(a.snap)) - Number(Boolean(b.snap)));
}
