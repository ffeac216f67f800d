/*
 * Lists a person's conversations, with a button for the next page, and places the reader it gets
 * as children beside them. The items come from the profile store, while the parent decides what is
 * open and receives the whole feed on a click. During reading, a container of at least 760px shows
 * list and reader in two columns; in a narrower one the list is hidden and the reader takes its
 * place.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import type { TFunction } from "i18next";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { channelIcon } from "../channel-icons";
import { time } from "../times";
import type { PersonFeed } from "./person";
import type { Profile } from "./profile";
import { isProfileBusy } from "./profile-state";

interface PersonFeedsProps {
  profile: Profile;
  /**
   * Undefined while a call or recording is read, so isReading can be true without any conversation
   * being marked.
   */
  openId?: string;
  /** The list then stands beside the reader, or makes room for it. */
  isReading: boolean;
  onOpen(feed: PersonFeed): void;
  /** The reader. */
  children: ReactNode;
}

export function PersonFeeds({ profile, openId, isReading, onOpen, children }: PersonFeedsProps) {
  const { t } = useTranslation();
  // The whole state is taken, because whether the profile is busy depends on loading and changes,
  // and not on the feeds alone.
  const state = useStore(profile.store);
  // An empty cursor means that there is no next page, and the button goes. Fetching a page sets
  // neither loading nor changes, so the button stays enabled meanwhile; loadMore itself sees to it
  // that a second click adds nothing twice.
  const { items, cursor } = state.feeds;
  return (
    <section className="min-w-0">
      <Head title={t("commsPerson.recentConversations")} />
      <div className={cx("grid", isReading && "gap-6 @min-[760px]:grid-cols-[max(240px,30%)_minmax(0,1fr)]")}>
        <div className={cx("min-w-0", isReading && "@max-[760px]:hidden")}>
          {items.length > 0 && (
            <Items aria-label={t("commsPerson.feeds")}>
              {items.map((feed) => (
                <FeedItem
                  key={feed.id}
                  feed={feed}
                  zone={profile.zone}
                  current={feed.id === openId}
                  onOpen={() => onOpen(feed)}
                />
              ))}
            </Items>
          )}
          {cursor && (
            <Button className="mt-2" disabled={isProfileBusy(state)} onClick={profile.local.loadMoreFeeds}>
              {t("commsPerson.moreActivity")}
            </Button>
          )}
        </div>
        {children}
      </div>
    </section>
  );
}

interface FeedItemProps {
  feed: PersonFeed;
  zone: string;
  current: boolean;
  onOpen(): void;
}

/**
 * The props current and onOpen reach Item through the rest pattern. A prop added to FeedItemProps
 * is passed on as well, unless it is taken out here.
 */
function FeedItem({ feed, zone, ...rest }: FeedItemProps) {
  const { t } = useTranslation();
  // The counts are renamed to the placeholders that the translations feedMeta and feedStats are
  // filled with, so a new name here must be changed there too.
  const { account, message_count: count, media_count: media, suggested_count: suggested } = feed;
  // Empty without participants, and then their line is left out.
  const participants = feed.participants.join(", ");
  return (
    <Item
      icon={channelIcon(feed.channel)}
      title={feed.name}
      beside={suggested > 0 && <Badge>{t("commsPerson.suggestedLabel")}</Badge>}
      {...rest}
    >
      <span className="small quiet">
        {t("commsPerson.feedMeta", { account, count, when: time(feed.latest_at, zone) })}
      </span>
      {participants && <span className="small soft cut">{participants}</span>}
      {feed.latest_preview && <span className="soft cut">{feed.latest_preview}</span>}
      <span className="small quiet">
        {partOf(feed, t)} · {t("commsPerson.feedStats", { media, suggested })}
      </span>
    </Item>
  );
}

/** What the person has to do with a conversation. */
function partOf({ sent_by_person_count, in_chat_with_count }: PersonFeed, t: TFunction): string {
  // The order decides, as only one tie is named: with 3 messages sent by the person and 5 in a
  // chat with them, the text tells of the 3.
  if (sent_by_person_count > 0) return t("commsPerson.sentByCount", { count: sent_by_person_count });
  if (in_chat_with_count > 0) return t("commsPerson.inChatCount", { count: in_chat_with_count });
  // Reached only when neither count is above 0.
  return t("commsPerson.associatedOnly");
}
