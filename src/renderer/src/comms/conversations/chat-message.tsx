/*
 * Shows one chat message as a bubble, the owner's on the right and those of others on the left,
 * with a date above it where a new day begins.
 */
import { cx } from "@renderer/kit/class-names";
import { localTime } from "@renderer/util/local-time";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import type { Feed } from "./feed";
import type { Message } from "./message";
import { MessageDetails } from "./message-details";

interface ChatMessageProps {
  message: Message;
  reader: Feed;
  isNewDay: boolean;
}

/**
 * Memoized by shallow comparison: a message is drawn again only if its object, the reader or
 * isNewDay changes, or the language does. Loading older messages keeps the objects of those
 * already there, so their bubbles are left alone.
 */
export const ChatMessage = memo(function ChatMessage({ message, reader, isNewDay }: ChatMessageProps) {
  const { t, i18n } = useTranslation();
  const { at, sender, text, from_me, attachments } = message;
  // False unless a day begins. A date like "Mar 5, 2024" is later cut at its comma to "Mar 5"; one
  // without a comma stays whole, year included.
  const day = isNewDay && localTime(at, i18n.language, { dateStyle: "medium" });
  return (
    <li className="grid pt-2">
      {/* Without the year, where the language puts a comma before it. */}
      {day && <p className="small quiet py-2 text-center">{day.split(",")[0]}</p>}
      <div
        className={cx(
          "max-w-[85%] rounded-sheet px-4 py-2",
          from_me ? "justify-self-end bg-accent-bg" : "justify-self-start bg-surface",
        )}
      >
        {!from_me && sender && <p className="small strong wrap-anywhere">{sender}</p>}
        <p className="whitespace-pre-wrap wrap-anywhere">{text || t("commsPerson.mediaUnavailable")}</p>
        {attachments.map(({ name, mime_type }, index) => (
          <p key={index} className="small soft wrap-anywhere">
            {name || mime_type || t("commsPerson.mediaUnavailable")} · {t("commsPerson.previewUnavailable")}
          </p>
        ))}
        <div className="flex flex-wrap gap-x-3">
          <p className="small soft py-1.5">{localTime(at, i18n.language)}</p>
          <MessageDetails id={message.id} reader={reader} />
        </div>
      </div>
    </li>
  );
});
