import { LinkButton } from "@renderer/kit/button";
import { localTime } from "@renderer/util/local-time";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { CommsFeedReader } from "../conversations/feed-reader";
import { firstText, type Row, row, rows, str } from "../replies";
import { Entries } from "./entries";
import { Gaps } from "./gaps";
import { readTopicSource } from "./requests";
import { isHistorical } from "./topic-view";
import type { TopicProps } from "./topics";

/** The messages and recordings that the topic rests on, or the conversation of one. */
export function TopicSources({ topics, view }: TopicProps) {
  const feed = useStore(topics.store, (state) => state.feed);
  const showFeed = (next: Row | null) => topics.store.setState({ feed: next });
  if (feed)
    return <CommsFeedReader feed={feed} request={readTopicSource} readOnly onBack={() => showFeed(null)} />;
  return (
    <>
      <Gaps coverage={row(view.coverage)} />
      <Entries>
        {rows(view.sources).map((source, index) => (
          <Source
            key={str(source.source_id) || index}
            source={source}
            onRead={isHistorical(view) ? undefined : showFeed}
          />
        ))}
      </Entries>
    </>
  );
}

function Source({ source, onRead }: { source: Row; onRead?(feed: Row): void }) {
  const { t, i18n } = useTranslation();
  const { chat_name, apple_title, text, transcript, chat_id, channel } = row(source.payload);
  const account = str(source.account);
  const name = firstText(chat_name, apple_title, source.source_id);
  const observed = t("topics.observed", { time: localTime(str(source.observed_at), i18n.language) });
  return (
    <li>
      <p className="font-medium wrap-anywhere">{name}</p>
      {source.later_acquired === true && <p className="warn">{t("topics.laterAcquired")}</p>}
      <p className="small quiet">
        {account} · {observed} · {str(source.availability)}
      </p>
      <p className="whitespace-pre-wrap wrap-anywhere">
        {firstText(text, transcript) || t("topics.noReadable")}
      </p>
      {str(chat_id) && onRead && (
        <LinkButton onClick={() => onRead({ id: `${account}:${str(chat_id)}`, channel, account, name })}>
          {t("topics.openConversation")}
        </LinkButton>
      )}
    </li>
  );
}
