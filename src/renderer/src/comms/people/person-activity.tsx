/*
 * Lays out a person's conversations, activity timeline and events, and opens one conversation or
 * event at a time in a reader beside the conversations. What is open is kept only as a kind and an
 * id; the item itself is looked up in the profile store on each render. Clicking a conversation
 * opens it at once, whereas opening one at a certain message may first load more of the list
 * through the local half of the profile.
 */
import { LinkButton } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Notice } from "@renderer/kit/notice";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { type FeedPlace, isMailFeed } from "../conversations/feed";
import { CommsFeedReader } from "../conversations/feed-reader";
import type { Message } from "../conversations/message";
import { addresses } from "../conversations/reply-header";
import { ActivityReader } from "./activity-reader";
import { ActivityTimeline } from "./activity-timeline";
import type { PersonFeed } from "./person";
import { PersonEvents } from "./person-events";
import { PersonFeeds } from "./person-feeds";
import type { Profile } from "./profile";
import { hasCoverageGap } from "./profile-rules";
import { useFocusInReader } from "./use-focus-in-reader";

interface PersonActivityProps {
  profile: Profile;
  onOpenConnections(): void;
}

/** A conversation, or one call or recording. */
interface Reading extends Pick<FeedPlace, "opensAt"> {
  /**
   * Tells which list of the store the id is looked up in, so a feed and an event with the same id
   * are not confused.
   */
  kind: "feed" | "event";
  id: string;
}

/** What the user and the person have written and said to each other. */
export function PersonActivity({ profile, onOpenConnections }: PersonActivityProps) {
  const { t } = useTranslation();
  const { feeds, events, activity, identities } = useStore(profile.store);
  const [reading, setReading] = useState<Reading | null>(null);
  // Open at first, and folded whenever something is opened to read. Closing the reader does not
  // unfold it.
  const [timelineOpen, setTimelineOpen] = useState(true);
  // Tells a search for a message that still loads pages whether the user has opened something else
  // since.
  const openings = useStaleGuard();
  const reader = useFocusInReader(reading);
  // Gives undefined when the item is not in the loaded list, as after a filter has changed. The
  // reader then disappears, but the reading state stays, so it comes back once the item is listed
  // again.
  const find = <Item extends { id: string }>(kind: Reading["kind"], items: Item[]) =>
    reading?.kind === kind ? items.find(({ id }) => id === reading.id) : undefined;
  const feed = find("feed", feeds.items);
  const event = find("event", events.items);
  const isReading = Boolean(feed || event);

  function open(next: Reading) {
    // Must come with every opening: a search that is still loading pages would otherwise replace
    // what the user has just chosen.
    openings.drop();
    setReading(next);
    setTimelineOpen(false);
  }
  /** A mail thread opens at what the person wrote: a reply goes to them, and not to whoever wrote last. */
  function openFeed(place: PersonFeed) {
    const isTheirs = ({ sender }: Message) =>
      identities.some(({ value }) => addresses(sender).includes(value.toLowerCase()));
    // Other channels get no starting message, which leaves the place to the reader.
    open({ kind: "feed", id: place.id, opensAt: isMailFeed(place) ? isTheirs : undefined });
  }
  /** Its conversation may be on a later page of the list. */
  async function openMessage(feedId: string, messageId: string) {
    const isNewest = openings.begin();
    for (let last = ""; isNewest(); ) {
      const { items, cursor } = profile.store.getState().feeds;
      if (cursor === last || items.some(({ id }) => id === feedId)) break;
      // Remembers the cursor that is asked with. A failed page leaves the cursor as it was: if it
      // was "a" and still is "a", the loop ends instead of repeating the request.
      last = cursor;
      await profile.local.loadMoreFeeds();
    }
    // The id is set even if the conversation was not found, as after a failed page. Nothing is
    // shown in the reader then, until the list holds that conversation.
    if (isNewest()) open({ kind: "feed", id: feedId, opensAt: ({ id }) => id === messageId });
  }
  const close = () => setReading(null);
  return (
    <>
      {hasCoverageGap(activity, feeds.items) && (
        <Notice
          variant="warn"
          action={<LinkButton onClick={onOpenConnections}>{t("commsPerson.openConnections")}</LinkButton>}
        >
          {t("commsPerson.coverageNotice")}
        </Notice>
      )}
      <div
        className={cx("grid gap-8", !isReading && "@min-[900px]:grid-cols-[minmax(0,3fr)_minmax(280px,2fr)]")}
      >
        <PersonFeeds profile={profile} openId={feed?.id} isReading={isReading} onOpen={openFeed}>
          <div ref={reader} className="min-w-0 outline-none">
            {feed && (
              <CommsFeedReader
                key={feed.id}
                feed={{ ...feed, opensAt: reading?.opensAt }}
                request={profile.request}
                onBack={close}
              />
            )}
            {event && (
              <ActivityReader key={event.id} event={event} request={profile.request} onBack={close} />
            )}
          </div>
        </PersonFeeds>
        <ActivityTimeline profile={profile} open={timelineOpen} onToggle={setTimelineOpen} />
      </div>
      <PersonEvents
        profile={profile}
        hidden={feed !== undefined}
        onOpenFeed={openMessage}
        onOpenEvent={(id) => open({ kind: "event", id })}
      />
    </>
  );
}
