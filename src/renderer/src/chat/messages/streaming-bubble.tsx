import { cx } from "@renderer/kit/class-names";
import { GullMark } from "@renderer/kit/marks";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import type { StreamingToolCall, StreamingToolCalls } from "@renderer/transcript/chat-types";
import { splitClaudeCliMarkers } from "@renderer/transcript/claude-cli-markers";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "../markdown/markdown-renderer";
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
}

function liveStatus({ isExecuting, isError }: StreamingToolCall): ToolCallStatus {
  if (isExecuting) return "running";
  return isError ? "error" : "done";
}

export function StreamingBubble({ content, thinking, toolCalls }: StreamingBubbleProps) {
  const { t } = useTranslation();
  const provider = useAppStore((state) => state.sessionState?.model?.provider);
  const { content: prose, toolCalls: markerCalls } = useMemo(
    () => splitClaudeCliMarkers(content, provider, true),
    [content, provider],
  );
  const showsThinking = useThinkingShown() && thinking !== "";
  const hasProse = /\S/.test(prose);
  const isWaiting = !hasProse && !showsThinking && toolCalls.size + markerCalls.length === 0;

  return (
    <article className={styles.answer} data-live-answer aria-busy>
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
      {hasProse && <MarkdownRenderer content={prose} live />}
      {isWaiting && (
        <p className="quiet flex h-6 items-center gap-2">
          <Spinner tiny />
          {t(thinking ? "common.thinking" : "chat.waitingForResponse")}
        </p>
      )}
    </article>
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
