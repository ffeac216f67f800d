import { GullMark } from "@renderer/kit/marks";
import { memo, useState } from "react";
import { CopyButton } from "../code/copy-button";
import { SlipToggle } from "../tools/slip";
import { toolCallCopyText } from "../tools/tool-arguments";
import { Byline } from "./byline";
import { MessageBubble, StoppedNotice } from "./message-bubble";
import { type PreparedMessage, soleAuthor } from "./message-grouping";

interface ToolGroupBubbleProps {
  title: string;
  messages: PreparedMessage[];
  onRetry?(messageId: string): void;
}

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
  const [expanded, setExpanded] = useState(false);
  const author = soleAuthor(messages);
  return (
    <article>
      <div className="answer">
        <GullMark className="face" />
        {author?.model && (
          <Byline provider={author.provider} model={author.model} timestamp={messages.at(-1)?.timestamp} />
        )}
        <div className="slip">
          <SlipToggle open={expanded} onToggle={setExpanded}>
            <span className="code cut">{title}</span>
          </SlipToggle>
          <CopyButton text={groupCopyText(messages)} />
        </div>
      </div>
      {!expanded && messages.some(({ stopped }) => stopped) && <StoppedNotice />}
      {expanded && (
        <div className="group-members">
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
