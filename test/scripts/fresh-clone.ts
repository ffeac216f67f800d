/*
 * Makes a folder with the real scripts and an npm script of its own, and runs code there in a
 * child process. That npm works in the clone and is steered by files in its root: `slow` keeps an
 * installation from ending, `old` lowers the version it reports, `offline` makes `view` fail. It
 * logs its other commands in `npm.calls`. After an installation `better-sqlite3` throws when
 * loaded, until a rebuild replaces it.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { tempDir } from "@test/support/sandbox";
import { ROOT } from "../../scripts/project.mjs";

const NEEDED = [
  "package.json",
  "package-lock.json",
  "scripts",
  "src/main/shell/browser/find-browser.mjs",
  "src/main/util/build-in-use.mjs",
];

/** Plays npm: installs packages whose native code doesn't load before it is rebuilt, and takes its time where told to. */
const NPM = `#!${process.execPath}
const { appendFileSync, existsSync, mkdirSync, writeFileSync } = require("node:fs");
const [command] = process.argv.slice(2);
if (command === "--version") process.exit(console.log(existsSync("old") ? "9.2.0" : "10.8.2"));
if (command === "view") process.exit(existsSync("offline") ? 1 : 0);
appendFileSync("npm.calls", process.argv.slice(2).join(" ") + "\\n");
const install = (name, code) => {
  mkdirSync("node_modules/" + name, { recursive: true });
  writeFileSync("node_modules/" + name + "/index.js", code);
};
if (command === "install") {
  install("half", "");
  process.on("SIGINT", () => {});
  if (existsSync("slow")) setInterval(() => {}, 1000);
  else install("node-pty", "");
}
install("better-sqlite3", command === "rebuild" ? "module.exports = class {}" : "throw new Error('another Node')");
`;

/** The real scripts in a folder that has nothing installed or built, with a stand-in for npm. */
export function freshClone() {
  const root = tempDir("clone");
  for (const path of NEEDED) cpSync(join(ROOT, path), join(root, path), { recursive: true });
  for (const folder of ["packages", "resources"]) mkdirSync(join(root, folder));
  const bin = tempDir("bin");
  const npm = join(bin, "npm");
  // The mode makes the script executable, and its first line runs it with the Node that runs the
  // tests.
  writeFileSync(npm, NPM, { mode: 0o755 });
  // Empty and not executable: these can be found in the folder, but not run.
  for (const program of ["python3", "make", "g++"]) writeFileSync(join(bin, program), "");

  /** Runs a module's code that may import the scripts. */
  function run(code: string) {
    // The folder comes first, so its npm is found before an installed one.
    const env = { ...process.env, PATH: `${bin}:${process.env.PATH}` };
    // Code given to `--eval` resolves relative imports from the working directory, here the clone.
    const args = ["--input-type=module", "--eval", code];
    const child = spawn(process.execPath, args, { cwd: root, env, stdio: ["ignore", "pipe", "pipe"] });
    let output = "";
    for (const stream of [child.stdout, child.stderr]) {
      stream.on("data", (chunk) => {
        output += chunk;
      });
    }
    // The status is null if a signal ended the process.
    const ended = once(child, "exit").then(([status]) => status as number | null);
    return { child, ended, output: () => output };
  }

  return { root, npm, run };
}
