import { text, unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { WorkflowControlResult } from "./workflow-control";
import type { WorkflowRunSummary } from "./workflow-run";

export const workflowsChannels = {
  list: request("workflow:list").returns<WorkflowRunSummary[]>(),
  getRun: request("workflow:get-run", text("workspaceId"), text("runId")).returns<unknown>(),
  control: request(
    "workflow:control",
    text("workspaceId"),
    text("runId"),
    unchecked,
  ).returns<WorkflowControlResult>(),
  setPersistAgentSessions: request("workflow:set-persistence", unchecked).returns<unknown>(),
};
