/*
 * Builds the conversation column: the messages with the composer dock or else the empty chat, the
 * search, and a live region for screen readers. The message list and the search load on demand,
 * and scrolling is handled only once the list is there. The dock's measured height flows back as
 * padding, so that it doesn't cover the last message.
 */
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { IconButton } from "@renderer/kit/icon-button";
import { dialogOnDemand, onDemand, useIsLoaded } from "@renderer/kit/on-demand";
import { Spinner } from "@renderer/kit/spinner";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { useChatVisible } from "@renderer/store/interface/visibility";
import { useElementMeasure } from "@renderer/util/element-measure";
import { TickingNow } from "@renderer/util/relative-time";
import { ChevronDown, SlidersHorizontal } from "lucide-react";
import { memo, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import styles from "./chat-panel.module.css";
import { messageColumnClass, useChatWidth } from "./chat-width";
import { ComposerDock } from "./composer-dock";
import { EmptyChat } from "./empty-chat";
import { PANE_GRID_AREA } from "./panes/pane-layout";
import { QuestionElsewhere } from "./question-elsewhere";
import { useChatScroll } from "./scroll/use-chat-scroll";
import { useFindBar } from "./search/use-find-bar";

/**
 * Stands in until the dock is measured, and is the least padding afterwards.
 */
const DEFAULT_COMPOSER_PAD_PX = 144;
const SCROLL_BUTTON_GAP_PX = 12;

const ChatSearch = dialogOnDemand(async () => (await import("./search/chat-search")).ChatSearch);
/** With the Markdown parser, a fifth of the script, which home and an empty chat can do without. */
const MessageList = onDemand(async () => (await import("./list/message-list")).MessageList);
const AnswerAnnouncer = onDemand(
  async () => (await import("./list/answer-announcer")).AnswerAnnouncer,
  "line",
);

/**
 * A dock 200 px high gives a padding of 200, while one of 90 px still gives 144.
 */
const readComposerPad = (dock: HTMLElement) => Math.max(dock.offsetHeight, DEFAULT_COMPOSER_PAD_PX);

export const ChatColumn = memo(function ChatColumn() {
  const { t } = useTranslation();
  const visible = useChatVisible();
  const column = messageColumnClass(useChatWidth());
  // Streaming counts even before a message is in the store, so the thread replaces the empty chat
  // as soon as an answer begins.
  const hasConversation = useAppStore((state) => state.messages.length > 0 || state.isStreaming);
  // While a session loads and has no messages yet, the column doesn't count as empty: it shows the
  // thread with the loading line rather than flash the empty chat.
  const isEmpty = !useAppStore((state) => state.sessionLoading) && !hasConversation;
  // Serves as the reset key of the guard around the messages, so a fault in one session needn't
  // outlast the switch to another.
  const runtimeId = useAppStore((state) => state.activeSessionRuntimeId);
  const dropZoneRef = useRef<HTMLDivElement>(null);
  // This one value sets three things that must agree: the thread's scroll padding, the space under
  // the messages and the place of the scroll button. With 200 px the button sits at 212.
  const [composerPad, dockRef] = useElementMeasure(readComposerPad, DEFAULT_COMPOSER_PAD_PX);
  const listLoaded = useIsLoaded(MessageList);
  // All three conditions are needed: a hidden column, an empty chat or a list still loading has no
  // laid out rows to follow.
  const { scrollRef, onScroll, atBottom, scrollToBottom } = useChatScroll(visible && !isEmpty && listLoaded);
  const findBar = useFindBar(visible);
  useKeptFocus(dropZoneRef, () =>
    dropZoneRef.current?.querySelector<HTMLElement>("[data-composer] textarea"),
  );

  // Ahead of the first prompt, or of the history that is on its way.
  useEffect(() => {
    // The search waits for the message list, so it doesn't compete with the script that is needed
    // first.
    if (visible) void MessageList.preload().then(ChatSearch.preload);
  }, [visible]);

  return (
    <div
      ref={dropZoneRef}
      data-conversation
      className={styles.talk}
      style={{ gridArea: PANE_GRID_AREA.chat }}
    >
      <TechnicalDetailsToggle />
      <QuestionElsewhere />
      {findBar.open && (
        <ChatSearch containerRef={scrollRef} focusNonce={findBar.focusNonce} onClose={findBar.close} />
      )}
      {isEmpty ? (
        <EmptyChat dropZoneRef={dropZoneRef} />
      ) : (
        <>
          <div
            ref={scrollRef}
            className={cx("scroll", styles.thread)}
            style={{ scrollPaddingBottom: composerPad }}
            role="log"
            aria-label={t("calm.conversation")}
            // Rows are also added by scrolling and loading; the announcer says what is new.
            aria-live="off"
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
            tabIndex={0}
            onScroll={onScroll}
          >
            <div className={column} style={{ paddingBottom: composerPad }}>
              <FaultGuard resetKey={runtimeId}>
                <TickingNow>{hasConversation ? <MessageList /> : <LoadingSession />}</TickingNow>
              </FaultGuard>
            </div>
          </div>
          {!atBottom && (
            <IconButton
              icon={ChevronDown}
              className={styles.toBottom}
              style={{ bottom: composerPad + SCROLL_BUTTON_GAP_PX }}
              label={t("chat.scrollToBottom")}
              onClick={scrollToBottom}
            />
          )}
          <ComposerDock ref={dockRef} dropZoneRef={dropZoneRef} />
        </>
      )}
      {/* Always there: screen readers hear only what is added to one. */}
      <div className="sr select-none" aria-live="polite">
        {listLoaded && <AnswerAnnouncer />}
      </div>
    </div>
  );
});

/**
 * Reached only while a session loads and has no messages, since isEmpty takes the other case
 * without a conversation.
 */
function LoadingSession() {
  const { t } = useTranslation();
  // Until the agent runs, the wait is for its start, and the text says so.
  const running = useAppStore((state) => state.oruStatus === "running");
  return (
    <p className={styles.loadingSession} role="status">
      <Spinner />
      {t(running ? "chat.loadingSession" : "chat.startingAgent")}
    </p>
  );
}

function TechnicalDetailsToggle() {
  const { t } = useTranslation();
  // ChatPanel reads the same state, so a press here also decides whether the review rail and the
  // terminal may show there.
  const { technicalDetails, toggleTechnicalDetails } = useConversationPresentation();
  // The label is the same in both states; aria-pressed tells which one holds.
  const label = t("chat.technicalDetails");
  return (
    <Button
      variant="bare"
      size="short"
      icon={SlidersHorizontal}
      className={styles.detailsToggle}
      data-tooltip={label}
      aria-pressed={technicalDetails}
      onClick={toggleTechnicalDetails}
    >
      {label}
    </Button>
  );
}
