/*
 * Declares the requests for git work: each entry joins a channel name, the zod schemas of its
 * arguments in order, and the type of its reply. The schemas come first and carry their own error
 * texts, so that a bad argument is told in words that fit its channel. Committing and suggesting a
 * commit message choose files by the same rules, which is why both build on one shared schema.
 * Reply types exist for the compiler alone; no schema for a reply is given here.
 */
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type {
  BranchChangeResult,
  CommitMessageSuggestion,
  CreatedPullRequest,
  GitConveyorStatus,
} from "./types";

/**
 * Serves two argument positions of one channel, so its text names both and doesn't tell which of
 * them was wrong.
 */
const switchArgument = z.string({ error: "workspaceId and branch must be strings" });
/** The user agreed to leave commits behind that only a detached HEAD holds. */
const leaveCommits = z.boolean({ error: "leaveCommits must be a boolean" }).optional();
/**
 * Checks the same as switchArgument; it stands apart because its text speaks of a name instead of
 * a branch.
 */
const createArgument = z.string({ error: "workspaceId and name must be strings" });

/** The files that a commit takes. Whatever is wrong with them is told in the channel's one text. */
function commitSelection(error: string) {
  // The text is given to the array and to its elements, so "a.ts" and [1] both fail with the same
  // words. Leaving the field out passes, but null does not.
  const paths = z.array(z.string({ error }), { error }).optional();
  // Files can be called new only within an explicit choice: { newFiles: ["a.ts"] } is refused,
  // while {} and { paths: [] } pass. The check needs both fields, so it sits on the object and not
  // on either array.
  return z
    .object({ paths, newFiles: paths }, { error })
    .refine(({ paths, newFiles }) => paths !== undefined || newFiles === undefined, { error });
}

/**
 * One text for every way the options can be wrong, so it has to describe all the fields, including
 * those that commitSelection declares.
 */
const badCommit =
  "Commit message must be a string, paths an optional string array, and newFiles a string array with paths";
/**
 * safeExtend keeps the refinement of commitSelection, so newFiles without paths is still refused
 * once the message is added. An empty message passes this schema.
 */
const commitOptions = commitSelection(badCommit).safeExtend({ message: z.string(badCommit) });

/**
 * Differs from badCommit in its first field alone; a change to the rules for paths or newFiles has
 * to be told in both texts.
 */
const badSuggestion =
  "force must be a boolean, paths an optional string array, and newFiles a string array with paths";
/**
 * force has no default: a caller that leaves it out is refused, even when it means false.
 */
const commitMessageRequest = commitSelection(badSuggestion).safeExtend({ force: z.boolean(badSuggestion) });

/** The branch that the user was shown, should the agent have switched to another since. */
const meantBranch = z.string({ error: "branch must be a string" }).optional();

/**
 * Kept as an options object because the field schemas and the object schema all take it in that
 * form.
 */
const badPullRequest = {
  error: "Pull request title, body, optional base branch, and optional draft flag are required",
};
/**
 * Title and body must be present, though an empty string passes. A wrong branch is told in
 * meantBranch's own words, unlike the other fields, which share badPullRequest.
 */
const pullRequestOptions = z.object(
  {
    title: z.string(badPullRequest),
    body: z.string(badPullRequest),
    base: z.string(badPullRequest).optional(),
    draft: z.boolean(badPullRequest).optional(),
    branch: meantBranch,
  },
  badPullRequest,
);

/**
 * Schemas stand in the order of the arguments, so moving one changes what callers must send. A
 * refused switch or creation comes back as a value with ok: false; if a switch's answer has
 * leavesCommits, the same call can be repeated with true as its third argument.
 */
export const gitChannels = {
  status: request("git:conveyor-status").returns<GitConveyorStatus>(),
  generateCommitMessage: request(
    "git:commit-message-generate",
    commitMessageRequest,
  ).returns<CommitMessageSuggestion>(),
  localBranches: request("git:local-branches").returns<string[]>(),
  switchBranch: request(
    "git:switch-branch",
    switchArgument,
    switchArgument,
    leaveCommits,
  ).returns<BranchChangeResult>(),
  createBranch: request("git:create-branch", createArgument, createArgument).returns<BranchChangeResult>(),
  commit: request("git:conveyor-commit", commitOptions).returns<GitConveyorStatus>(),
  push: request("git:conveyor-push", meantBranch).returns<GitConveyorStatus>(),
  createPullRequest: request("git:conveyor-create-pr", pullRequestOptions).returns<CreatedPullRequest>(),
};
