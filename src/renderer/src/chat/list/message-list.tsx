/*
 * Turns the store's messages into grouped rows, the rows into stretches and the stretches into
 * sections, each wrapped in a part that can hold its place undrawn. Only the last section and its
 * last stretch start out drawn; the others wait until they are told to.
 */
import { useAppStore } from "@renderer/store/app-store";
import { inBatches } from "@shared/util/batches";
import { memo, useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { groupToolMessages, prepareChatMessages } from "../messages/message-grouping";
import { awaitFirstDrawing } from "./first-drawing";
import { LazyPart } from "./lazy-part";
import styles from "./message-list.module.css";
import { StretchRows } from "./stretch-rows";
import { isSameStretch, type Stretch, toStretches } from "./stretches";

/** An undrawn section is a single element, and the browser lays out anew only the one in which something changed. */
const STRETCHES_PER_SECTION = 50;

export const MessageList = memo(function MessageList() {
  const { t } = useTranslation();
  const messages = useAppStore((state) => state.messages);
  // Undefined unless an answer is streaming, so an id left in the store marks no row as live.
  const liveId = useAppStore((state) => (state.isStreaming ? state.streamingId : undefined));
  const stretches = useMemo(
    () => toStretches(groupToolMessages(prepareChatMessages(messages), t, liveId !== undefined), liveId),
    [messages, t, liveId],
  );
  // Runs after the messages were committed to the page, which is what the called function expects.
  useEffect(() => void awaitFirstDrawing(), [messages]);
  // 120 stretches make sections of 50, 50 and 20, and only the third is `newest`.
  return (
    <div className={styles.stretches} data-stretches>
      {inBatches(stretches, STRETCHES_PER_SECTION).map((section, index, { length }) => (
        <LazyPart key={index} kind="section" stretches={section} newest={index === length - 1}>
          {section.map((stretch) => (
            <LazyStretch key={stretch.key} stretch={stretch} newest={stretch === stretches.at(-1)} />
          ))}
        </LazyPart>
      ))}
    </div>
  );
});

/**
 * Any change to the messages computes all stretches anew, so they are compared by `isSameStretch`
 * rather than by identity, which spares unchanged ones a redraw.
 */
const LazyStretch = memo(
  function LazyStretch({ stretch, newest }: { stretch: Stretch; newest: boolean }) {
    return (
      <LazyPart kind="stretch" stretches={[stretch]} newest={newest}>
        <StretchRows rows={stretch.rows} />
      </LazyPart>
    );
  },
  (a, b) => a.newest === b.newest && isSameStretch(a.stretch, b.stretch),
);
