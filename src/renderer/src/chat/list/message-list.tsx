import { useAppStore } from "@renderer/store/app-store";
import { inBatches } from "@shared/util/batches";
import { memo, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { retryMessage } from "../messages/message-actions";
import { MessageBubble } from "../messages/message-bubble";
import { groupToolMessages, prepareChatMessages } from "../messages/message-grouping";
import { ToolGroupBubble } from "../messages/tool-group-bubble";
import { registerUndrawn } from "./lazy-drawing";
import { LiveTurn } from "./live-turn";
import { estimateRem, isSameStretch, type Stretch, toStretches } from "./stretches";
import "./message-list.css";

/** The browser lays out anew only the section in which something changed. */
const STRETCHES_PER_SECTION = 100;

export const MessageList = memo(function MessageList() {
  const { t } = useTranslation();
  const messages = useAppStore((state) => state.messages);
  const isStreaming = useAppStore((state) => state.isStreaming);
  const stretches = useMemo(
    () => toStretches(groupToolMessages(prepareChatMessages(messages), t, isStreaming)),
    [messages, t, isStreaming],
  );
  return (
    <>
      <div className="stretches">
        {inBatches(stretches, STRETCHES_PER_SECTION).map((section, index) => (
          <div key={index}>
            {section.map((stretch) => (
              <LazyStretch key={stretch.key} stretch={stretch} newest={stretch === stretches.at(-1)} />
            ))}
          </div>
        ))}
      </div>
      {isStreaming && <LiveTurn />}
    </>
  );
});

const LazyStretch = memo(
  function LazyStretch({ stretch, newest }: { stretch: Stretch; newest: boolean }) {
    const element = useRef<HTMLDivElement>(null);
    const [drawn, setDrawn] = useState(newest);

    useLayoutEffect(() => {
      if (!drawn && element.current) return registerUndrawn(element.current, stretch, () => setDrawn(true));
    }, [drawn, stretch]);

    if (!drawn)
      return <div ref={element} className="undrawn" style={{ height: `${estimateRem(stretch)}rem` }} />;
    return <DrawnStretch stretch={stretch} newest={newest} />;
  },
  (a, b) => a.newest === b.newest && isSameStretch(a.stretch, b.stretch),
);

function DrawnStretch({ stretch, newest }: { stretch: Stretch; newest: boolean }) {
  const element = useRef<HTMLDivElement>(null);

  // The browser may skip a stretch that is out of sight, but only once it knows its true height.
  useEffect(() => {
    const stretchElement = element.current;
    if (newest || !stretchElement) return;
    const observer = new ResizeObserver(([entry]) => {
      if (!entry?.contentRect.height) return;
      observer.disconnect();
      requestAnimationFrame(() => stretchElement.toggleAttribute("data-measured", true));
    });
    observer.observe(stretchElement);
    return () => {
      observer.disconnect();
      stretchElement.removeAttribute("data-measured");
    };
  }, [newest]);

  return (
    <div ref={element} className="stretch">
      {stretch.rows.map(({ key, item, sameSpeaker }) => (
        <div key={key} className={sameSpeaker ? "same-speaker" : undefined}>
          {item.kind === "toolGroup" ? (
            <ToolGroupBubble title={item.title} messages={item.messages} onRetry={retryMessage} />
          ) : (
            <MessageBubble message={item.message} onRetry={retryMessage} />
          )}
        </div>
      ))}
    </div>
  );
}
