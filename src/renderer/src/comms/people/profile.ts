import type { Unsubscribe } from "@shared/util/emitter";
import { createStaleGuard } from "@shared/util/stale-guard";
import { createStore } from "zustand/vanilla";
import type { requestComms } from "../request";
import { createCloudHalf } from "./cloud-half";
import { acceptCandidate, readCloudPerson } from "./contact-steps";
import { createLocalHalf } from "./local-half";
import type { ContactCandidate } from "./person";
import {
  NOTHING_LOADED,
  needsPeopleGrant,
  type ProfileContext,
  type ProfiledPerson,
  type ProfileState,
  startOf,
} from "./profile-state";

/** All that the profile of one person knows and does. */
export function createProfile(person: ProfiledPerson, request: typeof requestComms) {
  const { personId, directCloudId, name } = person;
  const store = createStore<ProfileState>(() => startOf(person));
  const { getState: now, setState: set } = store;
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone || "UTC";
  const context: ProfileContext = { ...person, zone, store, request };
  const local = createLocalHalf(context);
  const cloud = createCloudHalf(context);
  const newest = createStaleGuard();

  /** Without them the list is empty: those of another day would pass for the chosen one's. */
  const showEvents = () =>
    void local.loadEvents().catch(() => set({ error: "partial", events: NOTHING_LOADED.events }));

  async function load(): Promise<void> {
    const isNewest = newest.begin();
    set(NOTHING_LOADED);
    showEvents();
    const results = await Promise.allSettled([local.load(), cloud.load()]);
    if (!isNewest()) return;
    const failures = results.filter((result) => result.status === "rejected");
    set({ loading: false });
    if (failures.some(({ reason }) => needsPeopleGrant(reason))) set({ error: "peopleGrantRequired" });
    else if (failures.length > 0) set({ error: "partial" });
  }

  /** Whether an address that was seen in mails is the person's. */
  async function reviewContact(candidate: ContactCandidate, decision: "accept" | "reject"): Promise<void> {
    const { cloudId } = now();
    const { id: candidateId, value } = candidate;
    if (!cloudId || !candidateId || !value) return;
    await cloud.changeInSteps(async () => {
      if (decision === "accept") {
        const { points } = now().cloud ?? (await readCloudPerson(request, cloudId));
        await acceptCandidate(request, { personId, cloudId, points, candidate });
      } else await request({ kind: "personContactReview", id: personId, candidateId, decision });
      await Promise.all([cloud.load(), local.load(), local.loadEvents()]);
    }, "updateFailed");
  }

  return {
    /** A cloud contact has no local half: its lists stay empty. */
    local,
    cloud,
    store,
    request,
    personId,
    name,
    zone,
    isLocal: directCloudId === undefined,

    /** Loads everything, until the returned function is called. */
    start(): Unsubscribe {
      void load();
      return () => {
        for (const replies of [newest, local, cloud]) replies.drop();
      };
    },
    filterChannel(channel: string) {
      set({ channel, feed: null });
      void load();
    },
    filterFeed(id: string) {
      set(({ feeds }) => ({ feed: feeds.items.find((feed) => feed.id === id) ?? null }));
      void load();
    },
    selectDay(day: string) {
      set({ day });
      showEvents();
    },
    reviewContact,
  };
}

export type Profile = ReturnType<typeof createProfile>;
