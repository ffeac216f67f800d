import { flag } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import { WORKFLOW_CONTROL_ACTIONS, type WorkflowControlResult } from "./workflow-control";
import type { WorkflowRunDetail, WorkflowRunSummary } from "./workflow-run";

const id = z.string({ error: "workspaceId and runId must be strings" });
const required = { error: "workspaceId, runId and action are required" };

export const workflowsChannels = {
  list: request("workflow:list").returns<WorkflowRunSummary[]>(),
  getRun: request("workflow:get-run", id, id).returns<WorkflowRunDetail>(),
  control: request(
    "workflow:control",
    z.string(required),
    z.string(required),
    z.enum(WORKFLOW_CONTROL_ACTIONS, required),
  ).returns<WorkflowControlResult>(),
  setPersistAgentSessions: request("workflow:set-persistence", flag("enabled")).returns<void>(),
};
