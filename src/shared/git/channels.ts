import { text, unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";

export const gitChannels = {
  status: request("git:conveyor-status").returns<unknown>(),
  generateCommitMessage: request("git:commit-message-generate", unchecked).returns<unknown>(),
  localBranches: request("git:local-branches").returns<unknown>(),
  switchBranch: request("git:switch-branch", text("workspaceId"), text("branch")).returns<unknown>(),
  createBranch: request("git:create-branch", text("workspaceId"), text("name")).returns<unknown>(),
  commit: request("git:conveyor-commit", unchecked).returns<unknown>(),
  push: request("git:conveyor-push").returns<unknown>(),
  createPullRequest: request("git:conveyor-create-pr", unchecked).returns<unknown>(),
};
