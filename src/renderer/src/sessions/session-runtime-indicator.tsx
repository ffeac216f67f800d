import { Spinner } from "@renderer/kit/spinner";
import { agentEngineLabel, DEFAULT_AGENT_ENGINE_LABEL } from "@shared/engine/agent-engine-label";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { CircleAlert, CircleCheck, CircleX } from "lucide-react";
import { useTranslation } from "react-i18next";
import { indicatedState } from "./runtime-state";

const MARKS = {
  needsApproval: { Icon: CircleAlert, tone: "warn" },
  completed: { Icon: CircleCheck, tone: "good" },
  failed: { Icon: CircleX, tone: "bad" },
};

/** One small mark for what the agent of a conversation is doing; nothing while it has nothing to tell. */
export function SessionRuntimeIndicator({ runtime }: { runtime: SessionRuntimeInfo }) {
  const { t } = useTranslation();
  const state = indicatedState(runtime);
  if (!state) return null;

  const agent = agentEngineLabel(runtime.engine) ?? DEFAULT_AGENT_ENGINE_LABEL;
  const label = t(`sessions.runtime.${state}`, { agent });
  if (state === "working") return <Spinner tiny label={label} className="text-tone" />;
  const { Icon, tone } = MARKS[state];
  return <Icon className={`icon tiny ${tone}`} role="img" aria-label={label} />;
}
