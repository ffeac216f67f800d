/*
 * Shows either the list of a topic's sources or the reader for one conversation, depending on the
 * feed in the topics store. Opening a conversation from a source sets the feed, and going back
 * sets it to null. Because topics.open clears it too, a reread of the topic ends in the list
 * again.
 */
import { LinkButton } from "@renderer/kit/button";
import { localTime } from "@renderer/util/local-time";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { FeedPlace } from "../conversations/feed";
import { CommsFeedReader } from "../conversations/feed-reader";
import { Entries } from "./entries";
import { Gaps } from "./gaps";
import { readTopicSource } from "./requests";
import { isHistorical, type TopicSource } from "./topic-view";
import type { TopicProps } from "./topics";

/** The messages and recordings that the topic rests on, or the conversation of one. */
export function TopicSources({ topics, view }: TopicProps) {
  const feed = useStore(topics.store, (state) => state.feed);
  const showFeed = (next: FeedPlace | null) => topics.store.setState({ feed: next });
  if (feed)
    return <CommsFeedReader feed={feed} request={readTopicSource} readOnly onBack={() => showFeed(null)} />;
  // For a look at the past no callback is handed down, and without it a source offers no link to
  // its conversation.
  return (
    <>
      <Gaps coverage={view.coverage} />
      <Entries>
        {view.sources.map((source, index) => (
          <Source
            key={source.source_id || index}
            source={source}
            onRead={isHistorical(view) ? undefined : showFeed}
          />
        ))}
      </Entries>
    </>
  );
}

function Source({ source, onRead }: { source: TopicSource; onRead?(feed: FeedPlace): void }) {
  const { t, i18n } = useTranslation();
  const { source_id, account, payload } = source;
  // A conversation is known by account and chat together: account a1 and chat 7 give a1:7. Without
  // a chat id there is nothing to open and the link is left out, as for a source that belongs to
  // no chat.
  const { chat_name, apple_title, text, transcript, chat_id, channel } = payload;
  // Empty strings are passed over as well, which ?? would not do: with no chat name and the title
  // "Call" the result is "Call", and the id is the last resort.
  const name = chat_name || apple_title || source_id;
  /** At this message. */
  const openConversation = () =>
    onRead?.({ id: `${account}:${chat_id}`, channel, account, name, opensAt: ({ id }) => id === source_id });
  const observed = t("topics.observed", { time: localTime(source.observed_at, i18n.language) });
  return (
    <li>
      <p className="font-medium wrap-anywhere">{name}</p>
      {source.later_acquired && <p className="warn">{t("topics.laterAcquired")}</p>}
      <p className="small quiet">
        {account} · {observed} · {source.availability}
      </p>
      <p className="whitespace-pre-wrap wrap-anywhere">{text || transcript || t("topics.noReadable")}</p>
      {chat_id && onRead && (
        <LinkButton onClick={openConversation}>{t("topics.openConversation")}</LinkButton>
      )}
    </li>
  );
}
