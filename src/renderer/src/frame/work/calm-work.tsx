import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import {
  canOpenRuntime,
  conversationTitle,
  type LiveRuntime,
  openRuntime,
  useLiveRuntimes,
} from "@renderer/sessions/live-runtimes";
import { calmRuntimeState } from "@renderer/sessions/runtime-state";
import { SessionRuntimeIndicator } from "@renderer/sessions/session-runtime-indicator";
import { useAppStore } from "@renderer/store/app-store";
import { ArrowLeft, ArrowUpRight, Briefcase, Plus } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { CalmPage } from "../calm-page";
import { MissionControl } from "./mission-control";
import { WorkCard } from "./work-card";

export function CalmWork() {
  const { t } = useTranslation();
  const [details, setDetails] = useState(false);
  const page = useRef<HTMLDivElement>(null);

  function turnPage() {
    setDetails(!details);
    page.current?.scrollTo({ top: 0 });
  }

  // One button under one key leads there and back, so that it keeps the keyboard focus.
  const toggle = (
    <Button
      key="toggle"
      variant="bare"
      className={details ? "mb-4 -ml-3" : "mt-4 -ml-3"}
      icon={details ? ArrowLeft : undefined}
      onClick={turnPage}
    >
      {t(details ? "calm.backToWork" : "calm.workflowDetails")}
      {!details && <ArrowUpRight className="icon" />}
    </Button>
  );

  return (
    <CalmPage ref={page}>
      {details ? [toggle, <MissionControl key="details" />] : [<AgentRuns key="runs" />, toggle]}
    </CalmPage>
  );
}

function AgentRuns() {
  const { t } = useTranslation();
  const runtimes = useLiveRuntimes(({ activity }) => activity === "needs-approval");
  const setTaskLauncherOpen = useAppStore((state) => state.setTaskLauncherOpen);
  return (
    <>
      <div className="flex items-center justify-between gap-4">
        <h1 className="title">{t("workspaceHub.agentRuns")}</h1>
        <Button variant="primary" icon={Plus} onClick={() => setTaskLauncherOpen(true)}>
          {t("calm.newTask")}
        </Button>
      </div>
      <p className="soft mt-1 mb-6">{t("workspaceHub.agentRunsIntro")}</p>
      {runtimes.length === 0 ? (
        <EmptyState icon={Briefcase} title={t("calm.noWork")} className="rounded-card bg-surface">
          {t("calm.noWorkHint")}
        </EmptyState>
      ) : (
        <ul className="grid gap-2">
          {runtimes.map((live) => (
            <TaskRow key={live.runtime.runtimeId} live={live} />
          ))}
        </ul>
      )}
    </>
  );
}

function TaskRow({ live }: { live: LiveRuntime }) {
  const { t } = useTranslation();
  const { runtime, workspace } = live;
  const untitled =
    runtime.status === "starting"
      ? t("calm.startingTask")
      : t("calm.projectConversation", { project: workspace?.name ?? t("calm.project") });
  return (
    <WorkCard
      mark={<SessionRuntimeIndicator runtime={runtime} />}
      title={conversationTitle(live) ?? untitled}
      place={workspace?.name}
      state={calmRuntimeState(runtime, t)}
    >
      <Button size="short" disabled={!canOpenRuntime(live)} onClick={() => openRuntime(live)}>
        {t("calm.openTask")}
      </Button>
    </WorkCard>
  );
}
