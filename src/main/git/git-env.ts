// The environments git runs in. A folder's own configuration can name programs, and a folder can come from anybody:
// what the user asks for (commit, push) runs them as a terminal would, but a mere look never does until it is trusted.
import { devNull } from "node:os";
import { startGit } from "./start-git";

type Settings = Record<string, string>;

const INSPECTION_SETTINGS: Settings = {
  "core.fsmonitor": "false",
  "core.hooksPath": devNull,
  "log.showSignature": "false",
  // A git directory under another name than .git can be committed, and so arrives with a clone.
  "safe.bareRepository": "explicit",
  // A diff would rewrite the index even with optional locks off.
  "diff.autoRefreshIndex": "false",
  // What lies about in a submodule is committed there: here it could only hold up a push, for ever.
  "diff.ignoreSubmodules": "dirty",
};

/** A partial clone fetches what it lacks, through whatever ssh command or helper its configuration names. */
const NO_FETCHING = { GIT_NO_LAZY_FETCH: "1", GIT_ALLOW_PROTOCOL: "" };

/** Filters, and the programs that the LFS filter starts in its turn. The names in these keys are the folder's choice. */
const FILTER_KEY = /^(filter|lfs\.extension|lfs\.customtransfer)\./;
const USER_SCOPES = ["system", "global", "command"];
const LISTED_SETTING = /([^\0]*)\0([^\0\n]*)(?:\n([^\0]*))?\0/g;
const CONFIG_TIMEOUT_MS = 5_000;

/** Git speaks English, since we read its messages, and never asks: nobody would see the question. */
export function unattendedEnv(env: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv {
  return { ...env, LANGUAGE: "en", GIT_TERMINAL_PROMPT: "0" };
}

/** The host's environment, with settings that outrank git's configuration files. */
export function envWithSettings(settings: Settings): NodeJS.ProcessEnv {
  const env = unattendedEnv();
  let count = Number(env.GIT_CONFIG_COUNT) || 0;
  for (const [key, value] of Object.entries(settings)) {
    env[`GIT_CONFIG_KEY_${count}`] = key;
    env[`GIT_CONFIG_VALUE_${count}`] = value;
    count++;
  }
  return { ...env, GIT_CONFIG_COUNT: String(count) };
}

/** A branch made with it has no upstream: the local one that it begins at, which some users' git sets up, takes no push. */
export const newBranchEnv = () => envWithSettings({ "branch.autoSetupMerge": "false" });

/** For commands that only look, and run without the user asking. They leave the index lock to the agent's git. */
export function inspectionEnv(more: Settings = {}): NodeJS.ProcessEnv {
  return { ...envWithSettings({ ...INSPECTION_SETTINGS, ...more }), GIT_OPTIONAL_LOCKS: "0" };
}

/** For each filter setting of the repository at `cwd`, included files too: the user's own value, or an empty one. */
async function overruledFilters(cwd: string): Promise<Settings> {
  const { exitCode, stdout, stderr } = await startGit(["config", "--list", "--show-scope", "-z"], {
    cwd,
    // With this variable, git would list that one file only.
    env: { ...inspectionEnv(), GIT_CONFIG: undefined },
    timeoutMs: CONFIG_TIMEOUT_MS,
  });
  if (exitCode !== 0) throw new Error(stderr.trim() || "the configuration can't be read");
  const own: Settings = {};
  const foreignKeys: string[] = [];
  for (const [, scope = "", key = "", value = "true"] of stdout.matchAll(LISTED_SETTING)) {
    if (USER_SCOPES.includes(scope)) own[key] = value;
    else if (FILTER_KEY.test(key)) foreignKeys.push(key);
  }
  // We could not spell such a name back to git, and its filter would stay in force.
  if (foreignKeys.some((key) => key.includes("\uFFFD")))
    throw new Error("a filter's name is not valid UTF-8");
  return Object.fromEntries(foreignKeys.map((key) => [key, own[key] ?? ""]));
}

/** As `inspectionEnv`, for a folder that is not trusted. Only what reads its files needs the filters overruled. */
export async function untrustedEnv(cwd: string, readsFiles = true): Promise<NodeJS.ProcessEnv> {
  return { ...inspectionEnv(readsFiles ? await overruledFilters(cwd) : {}), ...NO_FETCHING };
}
