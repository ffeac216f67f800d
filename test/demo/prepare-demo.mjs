/*
 * Builds a whole demo home on disk and returns the environment in which an application finds it.
 * `prepareDemo` derives its paths from one root and puts them into `env`, which also goes to git
 * and to the writers of sessions and runs, so that they work in the demo's home. The steps build
 * on each other: settings and packages come before the project, and the project before the second
 * repository and its history of sessions and runs.
 */
import { execFileSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, realpathSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { commsEnvironment } from "../stand-ins/comms/environment.mjs";
import { entryPoint, installEngines } from "../stand-ins/engine/install.js";
import { demoScript } from "./demo-script.mjs";
import { publishProject, startNextChange } from "./git-hosting.mjs";
import { writePackagesAndSkills } from "./packages-and-skills.mjs";
import { writePastSessions } from "./past-sessions.mjs";
import { createRepoSet } from "./repo-set.mjs";
import { writePastRuns } from "./workflows-and-subagents.mjs";

const GIT_CONFIG = "[user]\n\tname = Demo User\n\temail = demo@example.com\n";

/**
 * A subject, then the paths to stage. The last entry stages whatever the first two left out.
 */
const COMMITS = [
  ["Start the project", "README.md", "package.json"],
  ["Split expenses and add up balances", "src/split.js", "src/balances.js", "test"],
  ["Add the command line and a first trip", "."],
];

function createProject(project, env) {
  cpSync(fileURLToPath(new URL("sample-project", import.meta.url)), project, { recursive: true });
  // `env` is spread last so that its `HOME` wins, which is where git finds the demo's `.gitconfig`
  // with a name for the commits.
  const git = (...args) => execFileSync("git", args, { cwd: project, env: { ...process.env, ...env } });
  git("init", "--quiet", "--initial-branch=main");
  for (const [subject, ...paths] of COMMITS) {
    git("add", ...paths);
    git("commit", "--quiet", "--message", subject);
  }
  publishProject(git, env);
  startNextChange(git, project);
}

/**
 * Fills `root` with a home, a data folder and a sample git project that has a few earlier conversations.
 * An application started with the returned `env` opens that project and talks to the stand-in engine.
 */
export function prepareDemo({ root = mkdtempSync(join(tmpdir(), "oru-demo-")), settings = {} } = {}) {
  // Resolves symbolic links, which a temporary folder can contain. It throws if `root` doesn't
  // exist, so a caller's own root has to be created first.
  const home = join(realpathSync(root), "home");
  const dataDir = join(home, ".config", "morlex-oru");
  const project = join(home, "projects", "fairshare");
  const env = {
    HOME: home,
    USERPROFILE: home,
    XDG_CONFIG_HOME: join(home, ".config"),
    XDG_DATA_HOME: join(home, ".local", "share"),
    ORU_CODING_AGENT_DIR: join(home, ".oru", "agent"),
    QUON_CODING_AGENT_DIR: join(home, ".quon", "agent"),
    ORU_DESKTOP_USER_DATA_DIR: dataDir,
    ORU_DESKTOP_WORKSPACE: project,
    STANDIN_SCRIPT: join(home, "engine-script.json"),
    // Sefa asks for it; the stand-in engine doesn't.
    DEEPSEEK_API_KEY: "demo",
    ...commsEnvironment(join(home, "comms")),
  };

  const allSettings = {
    oruExecutablePath: entryPoint("oru"),
    oruEngine: "oru",
    openToHomeOnLaunch: false,
    ...settings,
  };
  // Creates `home` on the way, which the next writes need.
  mkdirSync(dataDir, { recursive: true });
  writeFileSync(join(dataDir, "settings.json"), JSON.stringify(allSettings, null, 2));
  writeFileSync(join(home, ".gitconfig"), GIT_CONFIG);
  writeFileSync(env.STANDIN_SCRIPT, JSON.stringify(demoScript, null, 2));
  installEngines(home);
  // Puts a skill into the project folder before the project is committed, so that the last `git
  // add .` finds it there.
  writePackagesAndSkills(project, home);
  createProject(project, env);
  createRepoSet(project, dataDir, env);
  writePastSessions(project, env);
  // Has to follow the sessions, because the runs are tied to the newest one.
  writePastRuns(project, env);
  return { root, home, dataDir, project, env };
}
