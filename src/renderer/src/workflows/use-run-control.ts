import { t } from "@shared/i18n/translate";
import type { WorkflowControlAction, WorkflowControlRefusal } from "@shared/workflows/workflow-control";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { useEffect, useState } from "react";
import { useEngineName } from "./pieces";

const FEEDBACK_MS = { ok: 4000, error: 6000 };
/** Time for the extension to act on a command and write the run's file. */
const REREAD_DELAY_MS = 1200;

interface Feedback {
  kind: keyof typeof FEEDBACK_MS;
  text: string;
}

function controlFailureText(
  action: WorkflowControlAction,
  reason: WorkflowControlRefusal | undefined,
  agent: string,
) {
  switch (reason) {
    case "no-oru":
    case "oru-not-running":
      return t("workflows.control.notRunning", { agent });
    case "extension-missing":
      return t("workflows.control.extensionMissing", { agent });
    case "status-not-permitted":
      return t(
        action === "stop" ? "workflows.control.notPermittedStop" : "workflows.control.notPermittedResume",
      );
    case "timeout":
      return t("workflows.control.timeout", { agent });
    case "dispatch-failed":
      return t("workflows.control.dispatchFailed", { agent });
    default:
      return t("workflows.control.unavailable");
  }
}

async function request(
  run: WorkflowRunSummary,
  action: WorkflowControlAction,
  agent: string,
): Promise<Feedback> {
  const reply = await oruDesktop.workflows.control(run.workspaceId, run.runId, action).catch(() => null);
  if (!reply) return { kind: "error", text: t("workflows.control.unreachable") };
  if (!reply.ok) return { kind: "error", text: controlFailureText(action, reply.reason, agent) };
  return { kind: "ok", text: t(`workflows.control.${action}Requested`) };
}

/** Asks for a run to be stopped or resumed, one request at a time. What came of it shows in the next read. */
export function useRunControl(run: WorkflowRunSummary, onRefresh: () => void) {
  const engineName = useEngineName();
  const [inFlight, setInFlight] = useState<WorkflowControlAction | null>(null);
  const [feedback, setFeedback] = useState<Feedback | null>(null);

  useEffect(() => {
    if (!feedback) return;
    const timer = setTimeout(() => setFeedback(null), FEEDBACK_MS[feedback.kind]);
    return () => clearTimeout(timer);
  }, [feedback]);

  async function runControl(action: WorkflowControlAction) {
    if (inFlight) return;
    setInFlight(action);
    setFeedback(null);
    const outcome = await request(run, action, engineName);
    if (outcome.kind === "ok") setTimeout(onRefresh, REREAD_DELAY_MS);
    setFeedback(outcome);
    setInFlight(null);
  }

  return { inFlight, feedback, runControl };
}
