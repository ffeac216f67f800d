import { GullMark } from "@renderer/kit/marks";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import type { ChatMessage, ChatToolCall } from "@renderer/transcript/chat-types";
import { Download } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { ToolCallBadge } from "../tools/tool-call-badge";
import { toolCallIconFor } from "../tools/tool-call-icon";
import { ActionButton } from "./action-button";
import { Byline } from "./byline";
import { exportMessage, useCopyMessage } from "./message-actions";
import styles from "./messages.module.css";
import { Thinking, useThinkingShown } from "./thinking";

interface AssistantMessageProps {
  message: ChatMessage;
  hideModelHeader?: boolean;
  readOnly?: boolean;
  live?: ReactNode;
}

export function AssistantMessage({ message, hideModelHeader, readOnly, live }: AssistantMessageProps) {
  const { id, content, thinking, toolCalls = [], model, provider, timestamp } = message;
  const thinkingShown = useThinkingShown();
  const [chosen, setShowThinking] = useState<boolean>();
  const showThinking = chosen ?? message.initiallyShowThinking ?? false;
  const hasProse = content.trim() !== "";
  const isToolsOnly = !hasProse && toolCalls.length > 0;
  if (!hasProse && !isToolsOnly && !thinkingShown && !live) return null;

  return (
    <div className={styles.answer} data-live-answer={live ? true : undefined}>
      {live ?? (!hideModelHeader && (model || !isToolsOnly) && <GullMark className={styles.face} />)}
      {!hideModelHeader && model && <Byline provider={provider} model={model} timestamp={timestamp} />}
      {thinkingShown && thinking && (
        <Thinking text={thinking} open={showThinking} onToggle={setShowThinking} />
      )}
      {hasProse && (
        <div data-scroll-anchor={id}>
          <MarkdownRenderer content={content} live={Boolean(live)} />
        </div>
      )}
      {hasProse && !live && <AnswerActions message={message} readOnly={readOnly} />}
      {toolCalls.map((call, index) => (
        <CallRow key={`${index} ${call.id}`} call={call} />
      ))}
    </div>
  );
}

function CallRow({ call }: { call: ChatToolCall }) {
  const Icon = toolCallIconFor(call.name);
  return (
    <div className={styles.callRow}>
      <Icon className="icon" />
      <ToolCallBadge toolCall={call} />
    </div>
  );
}

function AnswerActions({ message, readOnly }: AssistantMessageProps) {
  const { t } = useTranslation();
  const { icon, label, copy } = useCopyMessage(message.content);
  return (
    <div className={styles.messageActions}>
      <ActionButton icon={icon} title={label} label={label} onClick={copy} />
      {!readOnly && (
        <ActionButton icon={Download} title={t("common.export")} onClick={() => exportMessage(message)} />
      )}
    </div>
  );
}
