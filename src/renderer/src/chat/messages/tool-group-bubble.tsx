/*
 * Draws a group of messages as one titled row that starts folded. Unfolding mounts a MessageBubble
 * for each message, and folding unmounts them again. When soleAuthor finds one author for the
 * group, the bubbles are told to hide their model header, and the byline above the row takes its
 * time from the last message.
 */
import { GullMark } from "@renderer/kit/marks";
import { CopyButton } from "@renderer/markdown/code/copy-button";
import { toolCallCopyText } from "@renderer/transcript/tool-arguments";
import { memo, useState } from "react";
import { SlipToggle } from "../tools/slip";
import slipStyles from "../tools/slip.module.css";
import { Byline } from "./byline";
import { MessageBubble, StoppedNotice } from "./message-bubble";
import { type PreparedMessage, soleAuthor } from "./message-grouping";
import styles from "./messages.module.css";

interface ToolGroupBubbleProps {
  title: string;
  messages: PreparedMessage[];
  onRetry?(messageId: string): void;
}

/**
 * A tool result gives its content and every other message gives only its tool calls, so prose
 * beside a call isn't copied. A message without calls yields an empty array, which flatMap drops
 * without leaving a blank gap.
 */
function groupCopyText(messages: PreparedMessage[]): string {
  return messages
    .flatMap(({ role, content, toolCalls = [] }) =>
      role === "toolResult" ? content : toolCalls.map(toolCallCopyText),
    )
    .join("\n\n");
}

export const ToolGroupBubble = memo(function ToolGroupBubble({
  title,
  messages,
  onRetry,
}: ToolGroupBubbleProps) {
  // While folded, the group shows one stopped notice if any member was stopped, since the bubble
  // concerned isn't mounted.
  const [expanded, setExpanded] = useState(false);
  const author = soleAuthor(messages);
  return (
    <article>
      <div className={styles.answer}>
        <GullMark className={styles.face} />
        {author?.model && (
          <Byline provider={author.provider} model={author.model} timestamp={messages.at(-1)?.timestamp} />
        )}
        <div className={slipStyles.slip} data-slip>
          <SlipToggle open={expanded} onToggle={setExpanded}>
            <span className="code cut">{title}</span>
          </SlipToggle>
          <CopyButton text={groupCopyText(messages)} />
        </div>
      </div>
      {!expanded && messages.some(({ stopped }) => stopped) && <StoppedNotice />}
      {expanded && (
        <div className={styles.groupMembers}>
          {messages.map((message) => (
            <MessageBubble
              key={message.id}
              message={message}
              onRetry={onRetry}
              hideModelHeader={author !== undefined}
            />
          ))}
        </div>
      )}
    </article>
  );
});
