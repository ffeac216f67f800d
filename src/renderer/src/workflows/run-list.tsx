import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Item, Items } from "@renderer/kit/item";
import { Progress } from "@renderer/kit/progress";
import { useAppStore } from "@renderer/store/app-store";
import { keyedRuns, runKey } from "@shared/workflows/run-scope";
import { isTerminalRun } from "@shared/workflows/workflow-control";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { ChevronRight, GitBranch, Workflow } from "lucide-react";
import { memo } from "react";
import { Trans, useTranslation } from "react-i18next";
import { DottedLine } from "./pieces";
import { agentCounts, formatCost, formatTokens } from "./run-figures";
import { RunStatus, RunStatusLabel } from "./run-status";
import { useHeldOrder } from "./use-held-order";
import type { RunScope } from "./use-run-scope";
import styles from "./workflows.module.css";

interface RunListProps {
  runs: WorkflowRunSummary[];
  scope: RunScope;
  onOpen(run: WorkflowRunSummary): void;
}

export function RunList({ runs, scope, onOpen }: RunListProps) {
  const { rows, pointer } = useHeldOrder(keyedRuns(runs));
  if (runs.length === 0) return <NoRuns scope={scope} />;
  return (
    <Items roomy {...pointer}>
      {rows.map(({ key, run }) => (
        <RunCard key={key} run={run} onOpen={onOpen} />
      ))}
    </Items>
  );
}

function NoRuns({ scope: { sessionId, workspace } }: { scope: RunScope }) {
  const { t } = useTranslation();
  const hasOthers = useAppStore((state) => state.workflowRuns.length > 0);
  const showAll = () => useAppStore.getState().setWorkflowPanelOpen(true);
  function text() {
    if (sessionId) return t("workflows.panel.noRunsSessionDetail");
    if (!workspace) {
      return (
        <Trans i18nKey="workflows.panel.runCommandHint" components={{ cmd: <code className="code" /> }} />
      );
    }
    const name = workspace.name || t("workflows.panel.thisProjectFallback");
    return t("workflows.panel.noRunsProjectDetail", { name });
  }
  return (
    <EmptyState
      icon={Workflow}
      action={hasOthers && <Button onClick={showAll}>{t("workflows.detail.backAriaLabel")}</Button>}
    >
      {text()}
    </EmptyState>
  );
}

const RunCard = memo(
  function RunCard({ run, onOpen }: { run: WorkflowRunSummary } & Pick<RunListProps, "onOpen">) {
    const { t } = useTranslation();
    const { done, running, total, percent } = agentCounts(run);
    const finished = isTerminalRun(run.status);
    const progress = t("workflows.card.agentsProgress", { done, total });
    return (
      <Item
        className={styles.runCard}
        data-place={runKey(run)}
        lead={<RunStatus status={run.status} />}
        title={run.workflowName}
        beside={
          <>
            <RunStatusLabel status={run.status} />
            <span className="end lineup close small quiet whitespace-nowrap">
              <GitBranch className="icon tiny" />
              <span className="cut" data-tooltip={run.cwd}>
                {run.workspaceName}
              </span>
              · {progress}
              {running > 0 && (
                <span className="running">{t("workflows.card.activeCount", { count: running })}</span>
              )}
            </span>
          </>
        }
        actions={<ChevronRight className="icon tiny" />}
        onOpen={() => onOpen(run)}
      >
        <Progress thin label={progress} done={percent} over={finished} />
        <DottedLine>
          {run.currentPhase && <span className={finished ? undefined : "running"}>{run.currentPhase}</span>}
          {formatTokens(run.tokenUsage?.total)}
          {formatCost(run.tokenUsage?.cost)}
          {run.pauseReason && <span className="warn">{run.pauseReason}</span>}
        </DottedLine>
      </Item>
    );
  },
  // Every poll brings new objects, and hardly any news.
  (a, b) => a.onOpen === b.onOpen && JSON.stringify(a.run) === JSON.stringify(b.run),
);
