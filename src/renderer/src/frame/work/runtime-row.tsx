import { Button } from "@renderer/kit/button";
import {
  canOpenRuntime,
  conversationTitle,
  type LiveRuntime,
  openRuntime,
  reviewRuntime,
} from "@renderer/sessions/live-runtimes";
import { runtimeState } from "@renderer/sessions/runtime-state";
import { SessionRuntimeIndicator } from "@renderer/sessions/session-runtime-indicator";
import { agentEngineLabel, DEFAULT_AGENT_ENGINE_LABEL } from "@shared/engine/agent-engine-label";
import { ArrowUpRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { WorkCard } from "./work-card";

export function RuntimeRow({ live }: { live: LiveRuntime }) {
  const { t } = useTranslation();
  const { runtime, workspace } = live;
  const idle = runtime.status === "running" && runtime.activity === null;
  const reviewable = runtime.activity === "completed" || workspace?.kind === "worktree";
  const agent = agentEngineLabel(runtime.engine) ?? DEFAULT_AGENT_ENGINE_LABEL;
  const idleDot = (
    <span className="size-2 rounded-full bg-success" data-tooltip={t("missionControl.idle", { agent })} />
  );

  return (
    <WorkCard
      mark={idle ? idleDot : <SessionRuntimeIndicator runtime={runtime} />}
      title={conversationTitle(live) ?? runtime.sessionId ?? t("missionControl.startingSession")}
      place={workspace?.name ?? t("missionControl.unknownProject")}
      state={runtimeState(runtime, t)}
    >
      {canOpenRuntime(live) && (
        <Button size="short" className="gap-1 px-2" onClick={() => openRuntime(live)}>
          {t("missionControl.open")}
          <ArrowUpRight className="icon tiny" />
        </Button>
      )}
      {canOpenRuntime(live) && reviewable && (
        <Button size="short" className="px-2" onClick={() => reviewRuntime(live)}>
          {t("missionControl.review")}
        </Button>
      )}
    </WorkCard>
  );
}
