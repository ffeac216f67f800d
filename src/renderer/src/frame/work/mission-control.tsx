import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Notice } from "@renderer/kit/notice";
import { useLiveRuntimes } from "@renderer/sessions/live-runtimes";
import { needsAttention } from "@renderer/sessions/runtime-state";
import { useAppStore } from "@renderer/store/app-store";
import { useHeldOrder } from "@renderer/workflows/use-held-order";
import { keyedRuns } from "@shared/workflows/run-scope";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { Inbox, Plus, RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { CalmSection } from "../calm-page";
import { RuntimeRow } from "./runtime-row";
import { WorkflowRow } from "./workflow-row";
import {
  isRunWaiting,
  newestFirst,
  RECENT_RUN_COUNT,
  usePolledWorkflowRuns,
  useResumeRun,
} from "./workflow-runs";

/** Background sessions and workflow runs of all workspaces. */
export function MissionControl() {
  const { t } = useTranslation();
  const runtimes = useLiveRuntimes(({ active }) => active);
  const runs = usePolledWorkflowRuns();
  const attention =
    runtimes.filter(({ runtime }) => needsAttention(runtime)).length + runs.filter(isRunWaiting).length;

  return (
    <>
      <Heading attention={attention} />
      <CalmSection title={t("missionControl.liveSessions")} count={runtimes.length}>
        {runtimes.length === 0 ? (
          <NothingYet text={t("missionControl.noLiveRuntimes")} />
        ) : (
          <ul className="grid @3xl/main:grid-cols-2 gap-2">
            {runtimes.map((live) => (
              <RuntimeRow key={live.runtime.runtimeId} live={live} />
            ))}
          </ul>
        )}
      </CalmSection>
      <WorkflowActivity runs={runs} />
    </>
  );
}

function Heading({ attention }: { attention: number }) {
  const { t } = useTranslation();
  const { refreshWorkflowRuns, setTaskLauncherOpen } = useAppStore.getState();
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Inbox className="icon large quiet" />
        <h1 className="title">{t("missionControl.title")}</h1>
        {attention > 0 && (
          <Badge variant="warn">{t("missionControl.needsAttention", { count: attention })}</Badge>
        )}
        <span className="ml-auto flex gap-2">
          <Button
            icon={RefreshCw}
            data-tooltip={t("missionControl.refreshWorkflowRuns")}
            onClick={() => refreshWorkflowRuns()}
          >
            {t("common.refresh")}
          </Button>
          <Button variant="primary" icon={Plus} onClick={() => setTaskLauncherOpen(true)}>
            {t("missionControl.newTask")}
          </Button>
        </span>
      </div>
      <p className="soft mt-1">{t("missionControl.subtitle")}</p>
    </>
  );
}

function WorkflowActivity({ runs }: { runs: WorkflowRunSummary[] }) {
  const { t } = useTranslation();
  const openRuns = useAppStore((state) => state.openWorkflowRunsForWorkspace);
  const { busyRunId, controlError, resumeRun } = useResumeRun();
  const { rows, pointer } = useHeldOrder(keyedRuns(newestFirst(runs)));
  const openAll = (
    <Button variant="bare" size="short" onClick={() => openRuns(null)}>
      {t("missionControl.openAllWorkflows")}
    </Button>
  );

  return (
    <CalmSection title={t("missionControl.workflowActivity")} count={runs.length} action={openAll}>
      {runs.length === 0 && <NothingYet text={t("missionControl.noWorkflowRuns")} />}
      {runs.length > 0 && controlError && (
        <Notice variant="bad" className="mb-2">
          {controlError}
        </Notice>
      )}
      <ul className="-mx-2" {...pointer}>
        {rows.slice(0, RECENT_RUN_COUNT).map(({ key, run }) => (
          <WorkflowRow
            key={key}
            run={run}
            onOpen={() => openRuns(run.workspaceId)}
            onResume={() => resumeRun(run)}
            resumeBusy={run.runId === busyRunId}
          />
        ))}
      </ul>
    </CalmSection>
  );
}

function NothingYet({ text }: { text: string }) {
  return <EmptyState className="rounded-card border border-border-strong border-dashed">{text}</EmptyState>;
}
