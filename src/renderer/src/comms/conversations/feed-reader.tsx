/*
 * Reads one conversation through a feed store made for it. The reader component creates the feed
 * and starts its loading; the head, task bar, state texts and messages then draw from that feed.
 * Another id gets another feed, while news in the same conversation is loaded into the existing
 * one.
 */
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { Waiting } from "@renderer/kit/waiting";
import { ArrowLeft, Mail, MessageCircle, Plus } from "lucide-react";
import { useEffect, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { requestComms } from "../request";
import { createFeed, type Feed, type FeedPlace, isMailFeed, messageCount } from "./feed";
import { Messages } from "./messages";
import { TaskForm } from "./task-form";

interface CommsFeedReaderProps {
  feed: FeedPlace;
  request: typeof requestComms;
  onBack(): void;
  /**
   * Messages then gets no request function. The task bar stays.
   */
  readOnly?: boolean;
  /** It fills its container and scrolls inside. */
  pane?: boolean;
}

/** One conversation: a chat, or a thread of mails of which one is open. */
export function CommsFeedReader({ feed, request, onBack, readOnly, pane }: CommsFeedReaderProps) {
  const { t } = useTranslation();
  // The effect below leaves opensAt out of its dependencies, so a caller may pass a new function
  // on each render without causing a load. It matters only while the feed has no messages.
  const { id, latest_at, opensAt } = feed;
  const isMail = isMailFeed(feed);
  // Must be the same feed across renders, since it holds the messages, the open mail and the task
  // being written. A new one starts empty.
  const reader = useMemo(() => createFeed(id, isMail, request), [id, isMail, request]);
  // Again when another message has come.
  useEffect(() => void reader.load(opensAt), [reader, latest_at]);

  // The head and task bar stand outside the scrolling part. As a pane it takes the height that its
  // container leaves; otherwise its height is limited to a share of the window.
  return (
    <section
      aria-label={t("commsPerson.reader")}
      className={cx("flex flex-col", pane && "min-h-80 flex-1 basis-0")}
    >
      <FeedHead feed={feed} reader={reader} isMail={isMail} onBack={onBack} />
      <TaskBar reader={reader} source={`conversation:${id}`} />
      <div
        // At its end the wheel goes on with the page: of a high list, the end lies below the window.
        className={cx(
          "scroll overscroll-auto border-t border-border pb-24",
          pane ? "min-h-0 flex-1" : "max-h-[68vh] min-h-48",
        )}
      >
        <FeedState reader={reader} />
        <Messages reader={reader} name={feed.name} isMail={isMail} request={readOnly ? undefined : request} />
      </div>
    </section>
  );
}

interface FeedHeadProps {
  feed: FeedPlace;
  reader: Feed;
  isMail: boolean;
  onBack(): void;
}

function FeedHead({ feed, reader, isMail, onBack }: FeedHeadProps) {
  const { t } = useTranslation();
  // Null until the number is known, and then left out of the facts. Without a number from the list
  // or the index, 50 loaded messages with older ones to come read "50+".
  const count = messageCount(feed, useStore(reader.store));
  const facts = [feed.channel, feed.account, ...(count === null ? [] : [count])];
  const Icon = isMail ? Mail : MessageCircle;
  return (
    <Head
      of="tab"
      className="sticky -top-5 z-1 mb-1 bg-app"
      lead={<Icon className="icon text-quiet" />}
      title={feed.name || feed.id}
      line={<p className="small quiet">{facts.join(" · ")}</p>}
    >
      <Button variant="bare" size="short" icon={ArrowLeft} onClick={onBack}>
        {t("commsPerson.backToFeeds")}
      </Button>
    </Head>
  );
}

/**
 * Switches between a button and the form for a task. The feed's taskSource decides, not local
 * state, so a task can also be begun from a single message, and a successful addTask closes the
 * form by emptying it.
 */
function TaskBar({ reader, source }: { reader: Feed; source: string }) {
  const { t } = useTranslation();
  const taskSource = useStore(reader.store, (state) => state.taskSource);
  const bar = useRef<HTMLDivElement>(null);
  // Button and form replace each other, which removes the element that had the focus; the bar's
  // first button is offered in its place.
  useKeptFocus(bar, () => bar.current?.querySelector("button"));
  return (
    <div ref={bar} className="pb-2">
      {taskSource ? (
        <TaskForm reader={reader} source={taskSource} conversation={source} />
      ) : (
        <Button
          variant="bare"
          size="short"
          icon={Plus}
          className="-ml-2.5"
          onClick={() => reader.writeTask(source)}
        >
          {t("commsHome.messageTask")}
        </Button>
      )}
    </div>
  );
}

/** What stands above the messages, or in their place. */
function FeedState({ reader }: { reader: Feed }) {
  const { t } = useTranslation();
  // Loading is true only until the first load ends, so later loads show no waiting text above the
  // messages.
  const { failed, loading, loadingOlder, cursor, messages } = useStore(reader.store);
  // These can appear together. If older messages fail to load, the notice stands above those
  // already there, and the cursor is kept, so the button can be pressed again. The text for an
  // empty feed needs a load that ended without failure.
  return (
    <>
      {failed && (
        <Notice variant="bad" slim className="mt-2">
          {t("commsPerson.readerUnavailable")}
        </Notice>
      )}
      {loading && <Waiting>{t("commsPerson.loadingFeed")}</Waiting>}
      {cursor && (
        <Button
          variant="bare"
          size="short"
          className="mt-2"
          disabled={loadingOlder}
          onClick={reader.loadOlder}
        >
          {t("commsPerson.olderMessages")}
        </Button>
      )}
      {!loading && !failed && messages.length === 0 && (
        <p className="quiet py-4">{t("commsPerson.emptyFeed")}</p>
      )}
    </>
  );
}
