import { createStaleGuard, takeNewest } from "@shared/util/stale-guard";
import { count, type Row, rows, str } from "../replies";
import { activityDay, contactCandidate, localIdentity, personEvent, personFeed } from "./person";
import type { Activity, Loaded, ProfileContext, ProfileState } from "./profile-state";

const DAYS = 90;
const LIMITS = { feeds: 50, events: 100, candidates: 25 };

const loaded = <Item>(reply: Row, read: (from: Row) => Item): Loaded<Item> => ({
  items: rows(reply.items).map(read),
  cursor: str(reply.next_cursor),
});

function withPage<Item>(list: Loaded<Item>, reply: Row, read: (from: Row) => Item): Loaded<Item> {
  const { items, cursor } = loaded(reply, read);
  return { items: [...list.items, ...items], cursor };
}

const activityOf = (reply: Row): Activity => ({
  days: rows(reply.days).map(activityDay),
  coverage: rows(reply.coverage).map(({ source, error }) => ({
    source: str(source),
    failed: Boolean(error),
  })),
  confirmed: count(reply.confirmed_total),
  suggested: count(reply.suggested_total),
});

/** What the local index knows of a person: their conversations, activity, and addresses seen in mails. */
export function createLocalHalf({ personId, directCloudId, zone, store, request }: ProfileContext) {
  const { getState: now, setState: set } = store;
  const newest = createStaleGuard();
  const newestEvents = createStaleGuard();
  const isKnown = directCloudId === undefined;

  /** The fields of a request that narrow it. */
  function narrowed(...filters: ("feed" | "day")[]) {
    const { channel, feed, day } = now();
    return {
      id: personId,
      days: DAYS,
      tz: zone,
      ...(channel && { channel }),
      ...(feed && filters.includes("feed") && { feed: feed.id }),
      ...(day && filters.includes("day") && { day }),
    };
  }
  const readFeeds = (cursor?: string) =>
    request({ kind: "personFeeds", ...narrowed(), ...(cursor && { cursor }), limit: LIMITS.feeds });
  const readEvents = (cursor?: string) => {
    const page = { ...(cursor && { cursor }), limit: LIMITS.events };
    return request({ kind: "personEvents", ...narrowed("feed", "day"), ...page });
  };
  const readCandidates = (cursor?: string) => {
    const page = { ...(cursor && { cursor }), limit: LIMITS.candidates };
    return request({ kind: "personContactCandidates", id: personId, ...page });
  };

  async function load(): Promise<void> {
    if (!isKnown) return;
    const replies = Promise.all([
      readFeeds(),
      request({ kind: "personActivity", ...narrowed("feed") }),
      readCandidates(),
    ]);
    await takeNewest(newest, replies, ([feeds, activity, candidates]) =>
      set({
        feeds: loaded(feeds, personFeed),
        identities: rows(feeds.identities).map(localIdentity),
        activity: activityOf(activity),
        candidates: loaded(candidates, contactCandidate),
      }),
    );
  }

  async function loadEvents(): Promise<void> {
    if (isKnown)
      await takeNewest(newestEvents, readEvents(), (reply) => set({ events: loaded(reply, personEvent) }));
  }

  /** Adds the next page, unless the list has become another one meanwhile. */
  async function loadMore<Key extends "feeds" | "events" | "candidates">(
    key: Key,
    read: (cursor: string) => Promise<Row>,
    add: (list: ProfileState[Key], reply: Row) => Partial<ProfileState>,
  ): Promise<void> {
    const list = now()[key];
    const reply = await read(list.cursor).catch(() => null);
    if (reply && now()[key] === list) set(add(list, reply));
  }

  return {
    load,
    loadEvents,
    loadMoreFeeds: () =>
      loadMore("feeds", readFeeds, (list, reply) => ({
        feeds: withPage(list, reply, personFeed),
        identities: rows(reply.identities).map(localIdentity),
      })),
    loadMoreEvents: () =>
      loadMore("events", readEvents, (list, reply) => ({ events: withPage(list, reply, personEvent) })),
    loadMoreCandidates: () =>
      loadMore("candidates", readCandidates, (list, reply) => ({
        candidates: withPage(list, reply, contactCandidate),
      })),
    drop() {
      newest.drop();
      newestEvents.drop();
    },
  };
}
