import { Item, Items } from "@renderer/kit/item";
import { Spinner } from "@renderer/kit/spinner";
import { StateMark } from "@renderer/kit/state-mark";
import { isTerminalRun, type WorkflowRunStatus } from "@shared/workflows/workflow-control";
import type { WorkflowAgent, WorkflowRunDetail } from "@shared/workflows/workflow-run";
import { Check, ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DottedLine } from "./pieces";
import { countDone, formatTokens } from "./run-figures";
import styles from "./workflows.module.css";

export function PhaseStepper({ run }: { run: WorkflowRunDetail }) {
  const { t } = useTranslation();
  if (run.phases.length === 0) return null;
  const live = !isTerminalRun(run.status);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
    <ol className={styles.phases} tabIndex={0}>
      {run.phases.map((phase, index) => {
        const agents = run.agents.filter((agent) => agent.phase === phase);
        const done = countDone(agents);
        const complete = done > 0 && done === agents.length;
        const current = phase === run.currentPhase;
        return (
          <li
            key={index}
            aria-current={current ? "step" : undefined}
            data-complete={complete}
            data-live={live}
          >
            <span className="lineup close">
              <span className="quiet figures">{index + 1}</span>
              {complete && <Check className="icon tiny good" />}
              {!complete && current && live && <Spinner tiny className="running" />}
              <span className="cut" data-tooltip={phase}>
                {phase}
              </span>
            </span>
            <span className="small quiet">
              {t("workflows.phaseStepper.agentsProgress", { done, total: agents.length || "—" })}
            </span>
          </li>
        );
      })}
    </ol>
  );
}

function AgentStatus({
  status,
  runStatus,
}: {
  status: WorkflowAgent["status"];
  runStatus: WorkflowRunStatus;
}) {
  const { t } = useTranslation();
  const state = status === "error" ? "failed" : status;
  const shown = state === "done" || state === "failed" || (state === "running" && !isTerminalRun(runStatus));
  return shown ? (
    <StateMark state={state} label={t(`chat.subagentPanel.status.${state}`)} />
  ) : (
    <StateMark state="idle" />
  );
}

export function AgentGrid({
  run,
  onSelect,
}: {
  run: WorkflowRunDetail;
  onSelect(agent: WorkflowAgent): void;
}) {
  const { t } = useTranslation();
  return (
    <Items className={styles.agents}>
      {run.agents.map((agent, index) => (
        <Item
          // An id may come twice in a file.
          key={`${index} ${agent.id}`}
          data-place={agent.id}
          lead={<AgentStatus status={agent.status} runStatus={run.status} />}
          title={agent.label}
          beside={<ChevronRight className="icon tiny end text-dim" />}
          onOpen={() => onSelect(agent)}
        >
          <DottedLine>
            {agent.phase}
            {agent.model && <span data-tooltip={agent.model}>{agent.model.split("/").at(-1)}</span>}
            {formatTokens(agent.tokens)}
          </DottedLine>
          {agent.error && (
            <span className="small bad cut" data-tooltip={agent.error}>
              {agent.error}
            </span>
          )}
          <span className={agent.hasHistory ? "small soft" : "small quiet"}>
            {t(
              agent.hasHistory
                ? "workflows.agentGrid.openTranscript"
                : "workflows.agentGrid.noTranscriptCaptured",
            )}
          </span>
        </Item>
      ))}
    </Items>
  );
}
