import { formatIpcError } from "@renderer/util/ipc-error";
import type { CommsRequest } from "@shared/comms/comms-request";
import { type CommsRefusal, commsRefusal } from "@shared/comms/refusals";
import type { Unsubscribe } from "@shared/util/emitter";
import { createStaleGuard } from "@shared/util/stale-guard";
import type { TFunction } from "i18next";
import { createStore } from "zustand/vanilla";
import { conversationsReply } from "../conversations/conversation";
import type { FeedPlace } from "../conversations/feed";
import { type Mailboxes, mailboxesReply } from "../mailboxes";
import { cloudPeopleReply, type Namesake } from "../people/cloud-person";
import { createContact, forgetContact } from "../people/new-contact";
import type { requestComms } from "../request";
import { needsSignIn } from "../sharing/failure-text";
import {
  connectionsReply,
  consentReply,
  contextReply,
  directoryReply,
  type ListItem,
  type Probe,
  refreshReply,
  type Source,
  type TopicContext,
} from "./section-replies";
import {
  cloudItem,
  readSection,
  type Section,
  type SectionData,
  type Selected,
  type ShownSection,
  UNREAD,
  withNextPage,
} from "./sections";

const POLL_MS = 300_000;

type Message = (t: TFunction) => string;
export type TopicType = NonNullable<Extract<CommsRequest, { kind: "groupCreate" }>["topicType"]>;

export interface PanelState extends ShownSection {
  /** As last read. */
  data: SectionData;
  /** A section or a page of it is being read. */
  loading: boolean;
  /** Changes that run. A reading that ends meanwhile must not free their buttons. */
  changes: number;
  /** All sources as last read, whatever the section; null before that. */
  health: Source[] | null;
  selected: Selected | null;
  /** The conversation in the reader. */
  feed: FeedPlace | null;
  /** What belongs to the selected topic; null until it has been read. */
  context: TopicContext | null;
  query: string;
  note: Message | null;
  error: Message | null;
  /** Why the host shows none of the messages in this workspace; null while it does. */
  refusal: CommsRefusal | null;
  form: "person" | "topic" | null;
  topicType: TopicType;
  /** Whom a new contact point can be linked to, and who is chosen. */
  knownPeople: ListItem[];
  existingPerson: string;
  /** What is typed as the name of whoever it belongs to, by the id of the contact point. */
  contactNames: Readonly<Record<string, string>>;
  /** The item that is being put off, and the day. */
  deferId: string;
  until: string;
  /** From the hosted service: the user's contacts in People, their mailboxes in Connections. */
  contacts: Namesake[];
  mailboxes: Mailboxes;
  cloudFailed: boolean;
  /** It failed because the service could not be reached. */
  isOffline: boolean;
  /** The last check of this computer. */
  probe: Probe | null;
  probing: boolean;
  /** May mail be sent to the classification service? Null until it is known. */
  consent: boolean | null;
}

export const isPanelBusy = ({ loading, changes }: PanelState) => loading || changes > 0;

const unavailable: Message = (t) => t("commsView.unavailable");
export const changeFailed: Message = (t) => t("commsView.updateFailed");

const CLOSED = { selected: null, feed: null };
const NO_CLOUD = {
  contacts: [],
  mailboxes: mailboxesReply.parse(null),
  cloudFailed: false,
  isOffline: false,
};
const START: Omit<PanelState, "section"> = {
  ...CLOSED,
  reviewing: false,
  lane: "to_do",
  data: UNREAD,
  loading: false,
  changes: 0,
  health: null,
  context: null,
  query: "",
  note: null,
  error: null,
  refusal: null,
  form: null,
  topicType: "project",
  knownPeople: [],
  existingPerson: "",
  contactNames: {},
  deferId: "",
  until: "",
  ...NO_CLOUD,
  probe: null,
  probing: false,
  consent: null,
};

const signedOut: Message = (t) => t("workspaceContent.errors.signInAgain");

/** Goes before any other words for a failure: they would send the user to look for a fault that isn't there. */
function refused(reason: unknown): Partial<PanelState> | undefined {
  const refusal = commsRefusal(formatIpcError(reason));
  return refusal && { refusal, error: null, note: null };
}

/** All that the communications panel knows and does, from its opening until it is closed. */
export function createPanel(landing: Section, request: typeof requestComms) {
  const store = createStore<PanelState>(() => ({ ...START, section: landing }));
  const { getState: now, setState: set } = store;
  /** Only the newest reading of a section, and of the hosted service, may change what is shown. */
  const loads = createStaleGuard();
  const cloudReads = createStaleGuard();
  let isRefreshing = false;

  async function load(): Promise<void> {
    const isNewest = loads.begin();
    set({ loading: true });
    const result = await readSection(now(), request).then(
      (data) => ({ data, error: null, refusal: null }),
      (reason) => refused(reason) ?? { error: unavailable },
    );
    if (isNewest()) set({ ...result, loading: false });
  }

  /** For the conversation in the reader: a task that is made of it is in the list at once. */
  const requestFromFeed: typeof request = async (input) => {
    const reply = await request(input);
    if (input.kind === "actionCreate") void load();
    return reply;
  };

  async function loadMoreConversations(): Promise<void> {
    const cursor = now().data.conversations?.next_cursor;
    if (!cursor || isPanelBusy(now())) return;
    const isNewest = loads.begin();
    set({ loading: true });
    const result = await request({ kind: "conversations", cursor }).then(
      (reply) => {
        const page = conversationsReply.parse(reply);
        return { data: { conversations: withNextPage(now().data.conversations, cursor, page) }, error: null };
      },
      (reason) => refused(reason) ?? { error: unavailable },
    );
    if (isNewest()) set({ ...result, loading: false });
  }

  async function readCloud(read: () => Promise<Partial<PanelState>>): Promise<void> {
    const isNewest = cloudReads.begin();
    const result = await read().then(
      (cloud) => ({ ...cloud, cloudFailed: false, isOffline: false }),
      (reason) => ({ cloudFailed: true, isOffline: formatIpcError(reason) === "offline" }),
    );
    if (isNewest()) set(result);
  }

  const readContacts = (q: string) =>
    readCloud(async () => {
      const reply = await request({ kind: "cloudPeople", ...(q && { q }) });
      return { contacts: cloudPeopleReply.parse(reply).data.people };
    });

  const readMailboxes = () =>
    readCloud(async () => ({ mailboxes: mailboxesReply.parse(await request({ kind: "privateMailboxes" })) }));

  function loadCloud(): void {
    const { section, query } = now();
    cloudReads.drop();
    set(NO_CLOUD);
    if (section === "people") void readContacts(query);
    if (section === "connections") void readMailboxes();
  }

  const readHealth = async () =>
    set({ health: connectionsReply.parse(await request({ kind: "connections" })).items });

  function changeSection(section: Section): void {
    set({ ...CLOSED, section, reviewing: false, data: UNREAD, context: null, query: "", form: null });
    void load();
    loadCloud();
  }

  function toggleReview(): void {
    // A row of the one list must not be taken for one of the other.
    set(({ reviewing }) => ({ ...CLOSED, reviewing: !reviewing, data: UNREAD }));
    void load();
  }

  function search(query: string): void {
    set({ query });
    if (now().section === "people") loadCloud();
  }

  async function refresh(): Promise<void> {
    if (isRefreshing) return;
    isRefreshing = true;
    set({ note: (t) => t("commsHome.syncing") });
    try {
      const { partial } = refreshReply.parse(await request({ kind: "refresh" }));
      set({ note: (t) => t(partial ? "commsView.partialRefresh" : "commsView.refreshed") });
      await readHealth();
      await load();
    } catch (reason) {
      set(refused(reason) ?? { note: (t) => t("commsView.refreshFailed") });
    }
    isRefreshing = false;
  }

  async function select(item: Selected): Promise<void> {
    set({ selected: item, feed: null, context: null, existingPerson: "" });
    const { section, reviewing } = now();
    if (section === "people" && reviewing) {
      const reply = await request({ kind: "groups" }).catch(() => null);
      if (now().selected !== item) return;
      if (reply)
        set({ knownPeople: directoryReply.parse(reply).items.filter(({ kind }) => kind === "person") });
      else set({ error: unavailable });
    }
    if (section === "topics" && !reviewing) {
      const reply = await request({ kind: "context", id: item.id }).catch(() => null);
      if (now().selected !== item) return;
      set(
        reply ? { context: contextReply.parse(reply) } : { error: (t) => t("commsView.contextUnavailable") },
      );
    }
  }

  /** Back to the directory, with the contacts that were added in the profile. */
  function closeProfile(): void {
    set({ selected: null });
    void readContacts(now().query);
  }

  /** Runs a change with the buttons locked. What it fails with is told in these words. True once it is done. */
  async function change(run: () => Promise<void>, failure: Message = changeFailed): Promise<boolean> {
    set(({ changes }) => ({ changes: changes + 1, error: null }));
    const problem = await run().then(
      () => null,
      (reason) => {
        const isSignedOut = needsSignIn(formatIpcError(reason));
        // What comes from the service is told beside it, with the way to sign in.
        if (isSignedOut) loadCloud();
        return refused(reason) ?? { error: isSignedOut ? signedOut : failure };
      },
    );
    set(({ changes }) => ({ changes: changes - 1, ...problem }));
    return problem === null;
  }

  /** Sends one decision of the user, and shows what has become of the list. */
  const mutate = (input: CommsRequest) =>
    change(async () => {
      const { section, selected, form } = now();
      await request(input);
      // The user has moved on, and what is open now has nothing to do with it.
      if (now().section !== section) return;
      // What the user has opened since stays open, and so does a form that this didn't come from.
      set((state) => ({
        ...(state.selected === selected && CLOSED),
        ...(input.kind === "groupCreate" && state.form === form && { form: null }),
        deferId: "",
      }));
      await load();
      if (now().section === "people") await readContacts(now().query);
    });

  /** Adds a private cloud contact, and opens it. */
  const addPerson = (name: string) =>
    change(async () => {
      const { section } = now();
      const purpose = `added: ${name.trim()}`;
      const contact = await createContact(request, { name, purpose });
      if (now().section !== section) return;
      set({ form: null, selected: cloudItem(contact) });
      // The user sees it now: whoever they add next is somebody else of that name.
      forgetContact(purpose);
      await readContacts(now().query);
    });

  function readAgain(): void {
    void load();
    readHealth().catch(() => {});
  }

  /** For a start, and for a connection that has changed: without one, nothing could be read. */
  function readAll(): void {
    set({ consent: null });
    readAgain();
    loadCloud();
    request({ kind: "aiConsentStatus" }).then(
      (reply) => set(({ consent }) => ({ consent: consent ?? consentReply.parse(reply).gmail })),
      () => set(({ consent }) => ({ consent: consent ?? false })),
    );
  }

  /** Reads everything now, and the section in sight every few minutes, until the returned function is called. */
  function start(): Unsubscribe {
    readAll();
    const timer = setInterval(readAgain, POLL_MS);
    return () => {
      clearInterval(timer);
      loads.drop();
      cloudReads.drop();
    };
  }

  return {
    store,
    request,
    requestFromFeed,
    start,
    readAll,
    load,
    loadMoreConversations,
    changeSection,
    toggleReview,
    search,
    refresh,
    select,
    closeProfile,
    change,
    mutate,
    addPerson,
  };
}

export type Panel = ReturnType<typeof createPanel>;
