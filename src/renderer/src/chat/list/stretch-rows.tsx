import { retryMessage } from "../messages/message-actions";
import { MessageBubble } from "../messages/message-bubble";
import messagesStyles from "../messages/messages.module.css";
import { ToolGroupBubble } from "../messages/tool-group-bubble";
import { MessageRow } from "./message-row";
import type { Row } from "./stretches";

export function StretchRows({ rows, readOnly }: { rows: Row[]; readOnly?: boolean }) {
  function draw({ item, live }: Row) {
    if (item.kind === "toolGroup") {
      return (
        <ToolGroupBubble
          title={item.title}
          messages={item.messages}
          onRetry={readOnly ? undefined : retryMessage}
        />
      );
    }
    return readOnly ? (
      <MessageBubble message={item.message} readOnly />
    ) : (
      <MessageRow message={item.message} live={live} />
    );
  }
  return rows.map((row) => (
    <div key={row.key} className={row.sameSpeaker ? messagesStyles.sameSpeaker : undefined}>
      {draw(row)}
    </div>
  ));
}
