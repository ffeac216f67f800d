#!/usr/bin/env node
// Stands in for the GitHub command-line tool. STANDIN_GH names a folder with state.json, which holds
// { pullRequests, failures }, and calls.jsonl, which gets a line for every call.
import { appendFileSync, mkdirSync, readFileSync, renameSync, rmdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { parseArgs } from "node:util";

/**
 * Options that take a value. Others, such as --draft, are parsed as plain flags because the parser
 * is not strict.
 */
const TEXT_OPTIONS = ["repo", "base", "head", "title", "body", "state", "json", "limit"];

const file = (name) => join(process.env.STANDIN_GH, name);
const args = process.argv.slice(2);

/**
 * A field that the pull request lacks becomes undefined and so vanishes from the JSON output.
 */
const pick = (pullRequest, fields) =>
  Object.fromEntries(fields.split(",").map((name) => [name, pullRequest[name]]));

/** Only a merged one has the commit that it ended with. */
const stateOf = ({ headRefOid }) => (headRefOid ? "merged" : "open");

function find(pullRequests, url) {
  const found = pullRequests.find((pullRequest) => pullRequest.url === url);
  if (!found) throw new Error(`Could not resolve to a PullRequest: ${url}`);
  return found;
}

/**
 * Keyed by the first two words of the call. Each handler gets the pull requests, the parsed
 * options and the third word, and returns the text to print. Changes are made in place, since
 * `withState` saves the same objects afterwards.
 */
const COMMANDS = {
  "pr list": (pullRequests, { repo, head, state, json }) => {
    const listed = pullRequests.filter(
      (other) => other.repo === repo && other.headRefName === head && stateOf(other) === state,
    );
    return JSON.stringify(listed.map((pullRequest) => pick(pullRequest, json)));
  },
  "pr view": (pullRequests, { json }, url) => JSON.stringify(pick(find(pullRequests, url), json)),
  "pr edit": (pullRequests, { body }, url) => Object.assign(find(pullRequests, url), { body }).url,
  "pr create": (pullRequests, { repo, base, head, title, body, draft = false }) => {
    if (!repo) throw new Error("none of the git remotes point to a known GitHub host");
    // "ada:fix" means branch fix of ada. A plain "fix" for the repository acme/site belongs to its
    // owner, acme.
    const [login, headRefName] = head.includes(":") ? head.split(":") : [repo.split("/")[0], head];
    const siblings = pullRequests.filter((other) => other.repo === repo);
    const isSame = (other) => other.headRefName === headRefName && other.headRepositoryOwner.login === login;
    // Only an open pull request stands in the way; a merged one from the same branch does not.
    const open = siblings.find((other) => isSame(other) && stateOf(other) === "open");
    if (open) {
      throw new Error(
        `a pull request for branch "${head}" into branch "${base}" already exists:\n${open.url}`,
      );
    }
    // Numbers count per repository, starting at 1.
    const number = siblings.length + 1;
    const url = `https://github.com/${repo}/pull/${number}`;
    pullRequests.push({
      repo,
      number,
      url,
      base,
      headRefName,
      headRepositoryOwner: { login },
      title,
      body,
      draft,
    });
    return url;
  },
};

/** Several of us may run at once. */
async function withState(use) {
  for (;;) {
    try {
      // Creating a folder either succeeds or fails with EEXIST, in one step, so it serves as a
      // lock between processes. Whoever fails tries again after 5 ms; other errors are passed on.
      mkdirSync(file("lock"));
      break;
    } catch (error) {
      if (error.code !== "EEXIST") throw error;
      await sleep(5);
    }
  }
  try {
    const state = JSON.parse(readFileSync(file("state.json"), "utf8"));
    // If this throws, the writes below are skipped and the state stays as it was, while the lock
    // is still released.
    const result = use(state);
    // Written aside and then renamed, so the state file is never seen half written.
    writeFileSync(file("state.tmp"), JSON.stringify(state));
    renameSync(file("state.tmp"), file("state.json"));
    return result;
  } finally {
    rmdirSync(file("lock"));
  }
}

function answer({ pullRequests, failures }) {
  const options = Object.fromEntries(TEXT_OPTIONS.map((name) => [name, { type: "string" }]));
  // Not strict, since a body may well begin with a dash.
  const { values, positionals } = parseArgs({ args, options, strict: false });
  const [group, verb, url] = positionals;
  // Scripted failures are looked up before the command itself, by any part of the joined
  // arguments: "pr create" matches every call that creates one. The command then changes nothing.
  const failure = failures.find(({ match }) => args.join(" ").includes(match));
  if (failure) throw new Error(failure.message);
  const command = COMMANDS[`${group} ${verb}`];
  if (!command) throw new Error(`unknown command "${group} ${verb}"`);
  return command(pullRequests, values, url);
}

// Recorded before anything can fail, so refused calls are in the list too.
appendFileSync(file("calls.jsonl"), `${JSON.stringify(args)}\n`);
try {
  console.log(await withState(answer));
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
