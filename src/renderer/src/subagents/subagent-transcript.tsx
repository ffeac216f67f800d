/*
 * Shows one subagent's transcript under a heading with a way back. The hook supplies a view of one
 * of several kinds, and the body picks the drawing for it; chat messages go to the component
 * handed in as `Messages`. While the reader is at the bottom, a new view scrolls the box down
 * again. A failed refresh puts a notice above what was already fetched instead of replacing it.
 */
import { cx } from "@renderer/kit/class-names";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { SideHead } from "@renderer/kit/side-head";
import { Spinner } from "@renderer/kit/spinner";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import type { InspectLine } from "@shared/subagents/inspect";
import type { SubagentTask } from "@shared/subagents/subagent-task";
import { ArrowLeft } from "lucide-react";
import { type ComponentType, type UIEvent, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { SubagentStatusIcon } from "./subagent-row";
import type { TranscriptView } from "./transcript-state";
import { useSubagentTranscript } from "./use-subagent-transcript";

/**
 * How far from the end still counts as being there. With 1000 px of content in a 400 px box, a
 * `scrollTop` of 580 leaves 20 and keeps following, while 570 leaves 30 and stops.
 */
const STICK_TO_BOTTOM_PX = 24;

/** The chat's own way of drawing messages, which it hands in. */
export type MessagesView = ComponentType<{ messages: ChatMessage[] }>;

interface TranscriptProps {
  task: SubagentTask;
  Messages: MessagesView;
}

export function SubagentTranscript({ task, Messages, onBack }: TranscriptProps & { onBack(): void }) {
  const { t } = useTranslation();
  const view = useSubagentTranscript(task);
  const scroller = useRef<HTMLDivElement>(null);
  // A ref, because scrolling must not redraw the transcript. It starts true, so the first content
  // opens at its end.
  const following = useRef(true);

  // Runs before the browser paints, so new content isn't seen at the old position first. It
  // depends on the view's identity: a poll without news hands back the same object, and the box
  // stays where it is.
  useLayoutEffect(() => {
    if (view && following.current) scroller.current?.scrollTo(0, scroller.current.scrollHeight);
  }, [view]);

  // The scroll made by the effect lands here as well, but it ends at the bottom and so leaves
  // `following` true. A reader who scrolls back down starts the following again.
  function onScroll({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent) {
    following.current = scrollHeight - scrollTop - clientHeight < STICK_TO_BOTTOM_PX;
  }

  const lead = (
    <>
      <IconButton icon={ArrowLeft} size="short" label={t("chat.subagentPanel.back")} onClick={onBack} />
      <SubagentStatusIcon status={task.status} />
    </>
  );
  return (
    <>
      <SideHead lead={lead} title={task.agent} note={task.label} />
      {"refreshFailed" in view && view.refreshFailed && (
        <Notice slim variant="warn" className="mx-4 mb-1">
          {t("chat.subagentPanel.refreshFailed")}
        </Notice>
      )}
      <div
        ref={scroller}
        className="scroll min-h-0 flex-1 px-4 pb-6 -outline-offset-2"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
        tabIndex={0}
        onScroll={onScroll}
      >
        <TranscriptBody task={task} view={view} Messages={Messages} />
      </div>
    </>
  );
}

/**
 * Each kind of `TranscriptView` has its case; a new kind needs one here too, or the body draws
 * nothing for it.
 */
function TranscriptBody({ task, view, Messages }: TranscriptProps & { view: TranscriptView }) {
  const { t } = useTranslation();
  switch (view.kind) {
    case "loading":
      return (
        <EmptyState>
          <span className="lineup" role="status">
            <Spinner />
            {t("chat.subagentPanel.loading")}
          </span>
        </EmptyState>
      );
    case "unavailable": {
      // A reference of kind `none` gives nothing to fetch. The other kinds get here after a failed
      // fetch, or when a foreground run without a session file has ended.
      const why = task.transcriptRef.kind === "none" ? "liveViewUnavailable" : "transcriptUnavailable";
      return <EmptyState>{t(`chat.subagentPanel.${why}`)}</EmptyState>;
    }
    case "progress":
      return <ProgressCard task={task} />;
    case "messages":
      return <Messages messages={view.messages} />;
    case "lines":
      return <TranscriptLines lines={view.lines} finalOutput={view.finalOutput} />;
  }
}

/**
 * Nothing is fetched for this view, so the card draws on the task itself and changes as new
 * reports of the task come in.
 */
function ProgressCard({ task: { currentTool, recentOutput = [] } }: { task: SubagentTask }) {
  const { t } = useTranslation();
  return (
    <div className="card mt-2 grid grid-cols-1 gap-2">
      {currentTool && <p className="code cut">{currentTool}</p>}
      {recentOutput.length > 0 && (
        <pre className="code soft wrap-anywhere whitespace-pre-wrap">{recentOutput.join("\n")}</pre>
      )}
      <p className="small quiet">{t("chat.subagentPanel.progressOnly")}</p>
    </div>
  );
}

/**
 * The index can serve as the key because a line has no id and a reply replaces the whole list.
 * Only text keeps its own paragraph style; other lines are led by their name if they have one.
 */
function TranscriptLines({ lines, finalOutput }: { lines: InspectLine[]; finalOutput?: string }) {
  const { t } = useTranslation();
  return (
    <>
      {lines.map(({ role, kind, text, name, isError }, index) =>
        kind === "text" ? (
          <p
            key={index}
            className={cx("read wrap-anywhere my-3 whitespace-pre-wrap", role !== "user" && "soft")}
          >
            {text}
          </p>
        ) : (
          <p key={index} className={cx("code cut py-0.5", isError ? "bad" : "quiet")}>
            {name ? `${name}: ${text}` : text}
          </p>
        ),
      )}
      {finalOutput && (
        <section className="mt-5">
          <h3 className="strong mb-1">{t("chat.subagentPanel.finalOutput")}</h3>
          <p className="read wrap-anywhere whitespace-pre-wrap">{finalOutput}</p>
        </section>
      )}
    </>
  );
}
