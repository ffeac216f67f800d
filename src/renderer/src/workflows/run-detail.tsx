/*
 * Draws one workflow run: a head with its state and controls, a line of figures, and tabs for the
 * steps, the script, the logs and the result. The run comes from the parent and is only read here.
 * Stop and resume go through `useRunControl`, which is also given `onRefresh` and returns the
 * action in flight and the feedback to show. The open tab is the only state kept here, and
 * choosing an agent is left to the parent.
 */
import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { Tabs } from "@renderer/kit/tabs";
import { canAbortRun, canResumeRun, type WorkflowControlAction } from "@shared/workflows/workflow-control";
import type { WorkflowAgent, WorkflowRunDetail } from "@shared/workflows/workflow-run";
import { GitBranch, Play, RefreshCw, Square } from "lucide-react";
import { type MouseEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { BackButton, CopyButton, Preformatted } from "./pieces";
import { WorkflowResult } from "./result/workflow-result";
import { agentCounts, formatCost, formatDuration, formatTokens } from "./run-figures";
import { AgentGrid, PhaseStepper } from "./run-overview";
import { RunStatus, RunStatusLabel } from "./run-status";
import { useRunControl } from "./use-run-control";
import styles from "./workflows.module.css";

/**
 * Stands in for a figure that is missing or formatted as empty text.
 */
const NO_FIGURE = "—";

interface RunDetailProps {
  run: WorkflowRunDetail;
  onBack(): void;
  onRefresh(): void;
  onSelectAgent(agent: WorkflowAgent): void;
}

export function RunDetail({ run, onBack, onRefresh, onSelectAgent }: RunDetailProps) {
  const { t } = useTranslation();
  const { done, total } = agentCounts(run);
  // One fact serves for both cost and time: the cost if there is one, otherwise the duration,
  // otherwise the dash. `||` is used because it passes over an empty string, which `??` would show
  // as a blank.
  return (
    <div className="grid grid-cols-1 gap-3">
      <RunHead run={run} onBack={onBack} onRefresh={onRefresh} />
      <Facts variant="across" className={styles.stats}>
        <Fact label={t("workflows.detail.statAgents")}>{`${done}/${total}`}</Fact>
        <Fact label={t("workflows.detail.statTokens")}>
          {formatTokens(run.tokenUsage?.total) || NO_FIGURE}
        </Fact>
        <Fact label={t("workflows.detail.statCostTime")}>
          {formatCost(run.tokenUsage?.cost) || formatDuration(run.durationMs) || NO_FIGURE}
        </Fact>
      </Facts>
      <RunTabs run={run} onSelectAgent={onSelectAgent} />
    </div>
  );
}

/**
 * Holds the controls and what they report. Stop and resume are each drawn only when the status
 * allows that action, while refresh is there in every status.
 */
function RunHead({ run, onBack, onRefresh }: Omit<RunDetailProps, "onSelectAgent">) {
  const { t } = useTranslation();
  const { inFlight, feedback, runControl } = useRunControl(run, onRefresh);
  const { status, pauseReason, resetHint } = run;
  // Props shared by stop and resume. While either action runs, both buttons are marked as
  // disabled, but only the one in flight looks busy. The click count is 1 for a single click and 0
  // for a press by keyboard, so both of these pass; the second click of a double click counts 2
  // and does nothing.
  const controls = (action: WorkflowControlAction) => ({
    busy: inFlight === action,
    "aria-disabled": inFlight !== null,
    "data-tooltip": t(`workflows.control.${action}Title`),
    // The second click of a double click on a card can land here, where the card was.
    onClick: ({ detail: clicks }: MouseEvent) => clicks < 2 && runControl(action),
  });

  // The warning appears for a reason or a reset hint. With the hint alone, a general text stands
  // before it, so that the line does not begin with the dot. Refresh is wrapped in a function to
  // keep the click event out of `onRefresh`.
  return (
    <>
      <header className="lineup">
        <BackButton label={t("workflows.detail.backAriaLabel")} onBack={onBack} />
        <div className="fill">
          <div className="lineup">
            <RunStatus status={status} />
            <h3 className="strong cut">{run.workflowName}</h3>
            <RunStatusLabel status={status} />
          </div>
          <p className="lineup close small quiet mt-0.5" data-tooltip={run.cwd}>
            <GitBranch className="icon tiny" />
            <span className="cut">{`${run.workspaceName} · ${run.cwd}`}</span>
          </p>
        </div>
        {canAbortRun(status) && (
          <Button
            variant="danger"
            size="short"
            icon={Square}
            aria-label={t("workflows.control.abortAriaLabel")}
            {...controls("stop")}
          >
            {t("workflows.control.abortButtonLabel")}
          </Button>
        )}
        {canResumeRun(status) && (
          <Button
            size="short"
            icon={Play}
            aria-label={t("workflows.control.resumeAriaLabel")}
            {...controls("resume")}
          >
            {t("workflows.control.resumeButtonLabel")}
          </Button>
        )}
        <IconButton
          icon={RefreshCw}
          size="short"
          className="-mr-2 -ml-1"
          label={t("workflows.detail.refreshAriaLabel")}
          onClick={() => onRefresh()}
        />
      </header>
      {(pauseReason || resetHint) && (
        <Notice slim variant="warn">
          {pauseReason ?? t("workflows.control.pausedFallback")}
          {resetHint && ` · ${resetHint}`}
        </Notice>
      )}
      {feedback && (
        <Notice slim variant={feedback.kind === "ok" ? "good" : "bad"}>
          {feedback.text}
        </Notice>
      )}
    </>
  );
}

function RunTabs({ run, onSelectAgent }: Pick<RunDetailProps, "run" | "onSelectAgent">) {
  const { t } = useTranslation();
  // Kept apart from the run, so a refresh that brings new data does not send the user back to the
  // overview.
  const [tab, setTab] = useState("overview");
  const { script, logs, resultText } = run;
  // A null or empty script or result gets no tab. The logs are tested by length, because an empty
  // array is truthy and would offer an empty tab.
  const tabs = [
    { value: "overview", label: t("workflows.tabs.overview"), offered: true },
    { value: "script", label: t("workflows.tabs.script"), offered: script },
    { value: "logs", label: t("workflows.tabs.logs"), offered: logs.length > 0 },
    { value: "result", label: t("workflows.tabs.results"), offered: resultText },
  ].filter(({ offered }) => offered);

  // Only the content of the open tab is mounted, so what was unfolded in the result is closed
  // again after a visit to another tab. Script and result are tested once more, since the filter
  // above does not narrow their types. The script's copy button is placed against the `relative`
  // box, and its negative top lifts it out above the content.
  return (
    <Tabs label={t("workflows.panel.workflowDetailTitle")} value={tab} tabs={tabs} onChange={setTab}>
      <div className="relative mt-4">
        {tab === "overview" && (
          <>
            <PhaseStepper run={run} />
            <h3 className="strong">{t("workflows.detail.stepsHeading")}</h3>
            <AgentGrid run={run} onSelect={onSelectAgent} />
          </>
        )}
        {tab === "script" && script && (
          <>
            <CopyButton text={script} className="absolute -top-11.5 -right-2" />
            <Preformatted text={script} />
          </>
        )}
        {tab === "logs" && <Preformatted text={logs.join("\n")} />}
        {tab === "result" && resultText && <WorkflowResult text={resultText} />}
      </div>
    </Tabs>
  );
}
