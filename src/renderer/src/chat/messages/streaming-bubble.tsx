import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { GullMark } from "@renderer/kit/marks";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import type { ChatToolCall, StreamingToolCall, StreamingToolCalls } from "@renderer/transcript/chat-types";
import { useTranslation } from "react-i18next";
import { ToolStatus } from "../tools/slip";
import slipStyles from "../tools/slip.module.css";
import { toolCallIconFor } from "../tools/tool-call-icon";
import { type ToolCallStatus, toolCallLabel, toolCallStatus, toolLabel } from "../tools/tool-labels";
import styles from "./messages.module.css";
import { LiveThinking, useThinkingShown } from "./thinking";

interface StreamingBubbleProps {
  content: string;
  thinking: string;
  toolCalls: StreamingToolCalls;
  /** The calls that were written into the text, and have been cut out of `content`. */
  markerCalls: ChatToolCall[];
}

function liveStatus({ isExecuting, isError }: StreamingToolCall): ToolCallStatus {
  if (isExecuting) return "running";
  return isError ? "error" : "done";
}

/** What a live answer shows above its prose, in place of a byline. */
export function StreamingBubble({ content, thinking, toolCalls, markerCalls }: StreamingBubbleProps) {
  const { t } = useTranslation();
  const waitsForAgents = useAppStore(
    ({ activeSessionRuntimeId, sessionRuntimes }) =>
      sessionRuntimes[activeSessionRuntimeId ?? ""]?.waitsForAgents,
  );
  const showsThinking = useThinkingShown() && thinking !== "";
  const hasProse = /\S/.test(content);
  const isWaiting = !hasProse && !showsThinking && toolCalls.size + markerCalls.length === 0;

  return (
    <>
      <GullMark className={cx(styles.face, slipStyles.breathing)} />
      {showsThinking && <LiveThinking text={thinking} />}
      {[...toolCalls].map(([id, call]) => (
        <LiveCall key={id} name={call.name} label={toolLabel(call.name, t)} status={liveStatus(call)} />
      ))}
      {markerCalls.map((call, index) => (
        <LiveCall
          key={index}
          name={call.name}
          label={toolCallLabel(call.name, call.arguments, t)}
          status={toolCallStatus(call)}
        />
      ))}
      {isWaiting &&
        (waitsForAgents ? (
          <WaitingForAgents />
        ) : (
          <p className="quiet flex h-6 items-center gap-2">
            <Spinner tiny />
            {t(thinking ? "common.thinking" : "chat.waitingForResponse")}
          </p>
        ))}
    </>
  );
}

/** They go with their engine, and the message to the next one. */
function WaitingForAgents() {
  const { t } = useTranslation();
  const restartOru = useAppStore((state) => state.restartOru);
  return (
    <>
      <p className="quiet flex items-center gap-2">
        <Spinner tiny />
        {t("chat.waitingForAgents")}
      </p>
      <Button size="short" className="mt-2" onClick={() => restartOru("this")}>
        {t("chat.stopAgents")}
      </Button>
    </>
  );
}

function LiveCall({ name, label, status }: { name: string; label: string; status: ToolCallStatus | null }) {
  const Icon = toolCallIconFor(name);
  return (
    <div className={cx(slipStyles.slip, status === "error" && slipStyles.failed)} data-slip>
      <p className={slipStyles.slipHead}>
        {status === "running" ? <Spinner /> : <Icon className="icon" />}
        <span className="cut">{label}</span>
        <ToolStatus status={status} />
      </p>
    </div>
  );
}
