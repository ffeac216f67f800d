/*
 * Answers the page's requests about workflows: listing runs, reading one, controlling one and
 * switching persistence. Listing, reading and control resolve the workspaces anew at each request,
 * for all engine kinds, and look for runs in those. Control doesn't touch the run's file; it sends
 * a command to the live engine and then has the tabs' state looked at again.
 */
import { hasExtensionCommand } from "@main/engine/command-catalog";
import { RpcTimeoutError } from "@main/engine/rpc/pending-requests";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { AGENT_ENGINE_KINDS } from "@shared/engine/engine-kind";
import { t } from "@shared/i18n/translate";
import {
  isWorkflowActionAllowed,
  type WorkflowControlAction,
  type WorkflowControlRefusal,
} from "@shared/workflows/workflow-control";
import { followRunningWorkflows } from "./running-workflows";
import { findUniqueWorkflowRun, getWorkflowRun, listWorkflowRuns } from "./workflow-runs";
import { setWorkflowPersistence } from "./workflow-settings";
import { resolveWorkflowWorkspaces } from "./workflow-workspaces";

const WORKFLOWS_COMMAND = "/workflows";

type Workspaces = Pick<WorkspaceManager, "getWorkspaces" | "tabs">;

/** A registered workspace is listed once for each engine. */
async function workflowWorkspaces(workspaces: Workspaces) {
  const registered = workspaces.getWorkspaces();
  const lists = AGENT_ENGINE_KINDS.map((engine) => resolveWorkflowWorkspaces(registered, engine));
  return (await Promise.all(lists)).flat();
}

/**
 * Both reading and control find their run through here, so they agree on which run an id means.
 */
async function findRun(workspaces: Workspaces, workspaceId: string, runId: string) {
  return findUniqueWorkflowRun(await workflowWorkspaces(workspaces), workspaceId, runId);
}

/** Sends the extension's command to the engine that holds the run's conversation; says why when it doesn't. */
async function dispatchControl(
  workspaces: Workspaces,
  workspaceId: string,
  runId: string,
  action: WorkflowControlAction,
): Promise<WorkflowControlRefusal | undefined> {
  const found = await findRun(workspaces, workspaceId, runId);
  // A run that isn't found gets the same refusal as one whose status forbids the action.
  if (!found || !isWorkflowActionAllowed(action, found.run.status)) return "status-not-permitted";
  const { sessionId } = found.run;
  const engine = sessionId ? workspaces.tabs.getOruManagerForSession(workspaceId, sessionId) : null;
  // A run without a session id has no engine, so the comparison fails and it ends here too. The
  // kind must match because a workspace is listed for several engines.
  if (engine?.getEngineKind() !== found.workspace.workflowEngine) return "no-oru";
  if (engine.getStatus().status !== "running") return "oru-not-running";
  // The command travels as an ordinary prompt, so the engine must be known to have it before
  // anything is sent.
  if (!(await hasExtensionCommand(engine, WORKFLOWS_COMMAND))) return "extension-missing";
  // The id that found the file, which is checked; the one inside the file could be any text.
  return engine.sendCommand({ type: "prompt", message: `${WORKFLOWS_COMMAND} ${action} ${runId}` }).then(
    () => undefined,
    (error) => (error instanceof RpcTimeoutError ? "timeout" : "dispatch-failed"),
  );
}

export function registerWorkflowHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  // Subscribes to the tabs' runtime events, so a second registration would follow them twice.
  const lookAgain = followRunningWorkflows(workspaceManager);

  handle("workflow:list", async () => listWorkflowRuns(await workflowWorkspaces(workspaceManager)));

  handle("workflow:get-run", async (workspaceId, runId) => {
    const found = await findRun(workspaceManager, workspaceId, runId);
    // Here a missing run is an error for the caller, while control reports it as a refusal.
    if (!found) throw new Error(t("errors.workflow.runNotFound"));
    return getWorkflowRun(found);
  });

  handle("workflow:control", async (workspaceId, runId, action) => {
    const reason = await dispatchControl(workspaceManager, workspaceId, runId, action);
    // Done after a refusal as well, since the run may have changed since it was last listed.
    lookAgain();
    // Success means that the engine took the command, not that the run has already changed.
    return reason ? { action, runId, ok: false, reason } : { action, runId, ok: true, dispatched: true };
  });

  handle("workflow:set-persistence", async (enabled) => {
    // The engines are set side by side. If one fails the request fails, but what was set for
    // another stays.
    await Promise.all(AGENT_ENGINE_KINDS.map((engine) => setWorkflowPersistence(enabled, engine)));
  });
}
