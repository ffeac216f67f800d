/*
 * Draws a given list of messages through the same grouping and rows as the main chat, but
 * read-only and with no live row. Stretches before the last few get an estimated height to hold.
 */
import { Gradual } from "@renderer/markdown/gradual";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { NowContext } from "@renderer/util/relative-time";
import { memo, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { groupToolMessages, prepareChatMessages } from "../messages/message-grouping";
import { StretchRows } from "./stretch-rows";
import { estimateRem, toStretches } from "./stretches";

const STRETCHES_DRAWN_AT_ONCE = 3;

/** Another agent's conversation, drawn as the chat's own. It is read from its end, which is drawn first. */
export const ReadOnlyMessages = memo(function ReadOnlyMessages({ messages }: { messages: ChatMessage[] }) {
  const { t } = useTranslation();
  const stretches = useMemo(
    () => toStretches(groupToolMessages(prepareChatMessages(messages), t, false)),
    [messages, t],
  );
  // Ten stretches give 7, so indexes 0 to 6 hold a height and 7 to 9 do not. With two it is -1,
  // and none holds one.
  const firstAtOnce = stretches.length - STRETCHES_DRAWN_AT_ONCE;
  return (
    <NowContext value={Date.now()}>
      {stretches.map((stretch, index) => (
        <Gradual
          key={stretch.key}
          heldHeight={index < firstAtOnce ? `${estimateRem([stretch])}rem` : undefined}
        >
          <StretchRows rows={stretch.rows} readOnly />
        </Gradual>
      ))}
    </NowContext>
  );
});
