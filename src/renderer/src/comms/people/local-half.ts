/*
 * Reads what the local index holds of one person and writes it into the shared profile store, each
 * reply checked against its schema first. The first load replaces conversations, identities,
 * activity and candidates together, events are loaded on their own, and further pages are appended
 * to the list in the store. Filters are read from the store when a request is built, so a changed
 * filter takes effect only with the next load.
 */
import { createStaleGuard, takeNewest } from "@shared/util/stale-guard";
import { activityReply, candidatesReply, eventsReply, feedsReply } from "./person";
import type { Loaded, ProfileContext, ProfileState } from "./profile-state";

const DAYS = 90;
const LIMITS = { feeds: 50, events: 100, candidates: 25 };

interface Page<Item> {
  items: Item[];
  next_cursor: string;
}

const loaded = <Item>({ items, next_cursor }: Page<Item>): Loaded<Item> => ({ items, cursor: next_cursor });

const withPage = <Item>(list: Loaded<Item>, page: Page<Item>): Loaded<Item> => ({
  items: [...list.items, ...page.items],
  cursor: page.next_cursor,
});

/** What the local index knows of a person: their conversations, activity, and addresses seen in mails. */
export function createLocalHalf({ personId, directCloudId, zone, store, request }: ProfileContext) {
  const { getState: now, setState: set } = store;
  // Events have a guard of their own, so that loading them again, as for another day, does not
  // outdate a running load of the rest.
  const newest = createStaleGuard();
  const newestEvents = createStaleGuard();
  const isKnown = directCloudId === undefined;

  /** The fields of a request that narrow it. */
  function narrowed(...filters: ("feed" | "day")[]) {
    // Empty filters are left out of the request. With channel "email", no feed and day
    // "2026-12-24", the events are asked for with channel and day, the activity with the channel
    // alone.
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
  async function readFeeds(cursor?: string) {
    const page = { ...(cursor && { cursor }), limit: LIMITS.feeds };
    return feedsReply.parse(await request({ kind: "personFeeds", ...narrowed(), ...page }));
  }
  async function readEvents(cursor?: string) {
    const page = { ...(cursor && { cursor }), limit: LIMITS.events };
    return eventsReply.parse(await request({ kind: "personEvents", ...narrowed("feed", "day"), ...page }));
  }
  async function readCandidates(cursor?: string) {
    const page = { ...(cursor && { cursor }), limit: LIMITS.candidates };
    return candidatesReply.parse(await request({ kind: "personContactCandidates", id: personId, ...page }));
  }
  const readActivity = async () =>
    activityReply.parse(await request({ kind: "personActivity", ...narrowed("feed") }));

  async function load(): Promise<void> {
    if (!isKnown) return;
    // If one of the three requests or its parsing fails, the whole load fails and none of the four
    // fields is set, so the store never mixes new conversations with old activity.
    const replies = Promise.all([readFeeds(), readActivity(), readCandidates()]);
    await takeNewest(newest, replies, ([feeds, activity, candidates]) =>
      set({
        feeds: loaded(feeds),
        identities: feeds.identities,
        activity,
        candidates: loaded(candidates),
      }),
    );
  }

  async function loadEvents(): Promise<void> {
    if (isKnown) await takeNewest(newestEvents, readEvents(), (reply) => set({ events: loaded(reply) }));
  }

  /** Adds the next page, unless the list has become another one meanwhile. */
  async function loadMore<Key extends "feeds" | "events" | "candidates", Reply>(
    key: Key,
    read: (cursor: string) => Promise<Reply>,
    add: (list: ProfileState[Key], reply: Reply) => Partial<ProfileState>,
  ): Promise<void> {
    // The list object itself marks what was asked for, since every load puts a new one into the
    // store. If it was replaced meanwhile, the page belongs to another list and is dropped. After
    // two quick clicks the first page to arrive replaces the list, so the second is not added
    // again.
    const list = now()[key];
    // A failed page leaves list and cursor untouched, so the same page can be asked for again.
    const reply = await read(list.cursor).catch(() => null);
    if (reply && now()[key] === list) set(add(list, reply));
  }

  return {
    load,
    loadEvents,
    // The identities of the latest page replace the earlier ones, while its conversations are
    // appended.
    loadMoreFeeds: () =>
      loadMore("feeds", readFeeds, (list, reply) => ({
        feeds: withPage(list, reply),
        identities: reply.identities,
      })),
    loadMoreEvents: () =>
      loadMore("events", readEvents, (list, reply) => ({ events: withPage(list, reply) })),
    loadMoreCandidates: () =>
      loadMore("candidates", readCandidates, (list, reply) => ({
        candidates: withPage(list, reply),
      })),
    drop() {
      newest.drop();
      newestEvents.drop();
    },
  };
}
