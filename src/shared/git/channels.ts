import { unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type { BranchChangeResult, CreatedPullRequest, GitConveyorStatus } from "./types";

const switchArgument = z.string({ error: "workspaceId and branch must be strings" });
const createArgument = z.string({ error: "workspaceId and name must be strings" });

const badCommit = {
  error:
    "Commit message must be a string, paths an optional string array, and newFiles a string array with paths",
};
const commitPaths = z.array(z.string(badCommit), badCommit).optional();
const commitOptions = z
  .object({ message: z.string(badCommit), paths: commitPaths, newFiles: commitPaths }, badCommit)
  .refine(({ paths, newFiles }) => paths !== undefined || newFiles === undefined, badCommit);

const badPullRequest = {
  error: "Pull request title, body, optional base branch, and optional draft flag are required",
};
const pullRequestOptions = z.object(
  {
    title: z.string(badPullRequest),
    body: z.string(badPullRequest),
    base: z.string(badPullRequest).optional(),
    draft: z.boolean(badPullRequest).optional(),
  },
  badPullRequest,
);

export const gitChannels = {
  status: request("git:conveyor-status").returns<GitConveyorStatus>(),
  generateCommitMessage: request("git:commit-message-generate", unchecked).returns<unknown>(),
  localBranches: request("git:local-branches").returns<string[]>(),
  switchBranch: request("git:switch-branch", switchArgument, switchArgument).returns<BranchChangeResult>(),
  createBranch: request("git:create-branch", createArgument, createArgument).returns<BranchChangeResult>(),
  commit: request("git:conveyor-commit", commitOptions).returns<GitConveyorStatus>(),
  push: request("git:conveyor-push").returns<GitConveyorStatus>(),
  createPullRequest: request("git:conveyor-create-pr", pullRequestOptions).returns<CreatedPullRequest>(),
};
