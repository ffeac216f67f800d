import { createStore } from "zustand/vanilla";
import type { requestComms } from "../request";
import { conversationReply, type Mail, type Message, mailReply } from "./message";

const PAGE_LENGTH = 50;
/** How far back the message is looked for that a conversation is opened at. */
const MAX_OPENING = 1_000;

/** A conversation to read. Some of the lists that it is opened from tell how many messages it has. */
export interface FeedPlace {
  id: string;
  channel: string;
  account: string;
  name: string;
  message_count?: number;
  total_items?: number;
  /** When its newest message came, where the list tells. */
  latest_at?: string;
  /** The message that it is opened at, the newest of several. Without one it opens at the end. */
  opensAt?(message: Message): boolean;
}

interface FeedState {
  /** The loaded ones, oldest first. */
  messages: Message[];
  /** How many the index has, where it tells. */
  total: number;
  /** Leads to older messages; empty when all are loaded. */
  cursor: string;
  loading: boolean;
  loadingOlder: boolean;
  failed: boolean;
  /** The id of the message that it was opened at. */
  landing: string;
  /** The id of the one mail that is open. */
  opened: string;
  /** It was opened for the reply that was begun to it. */
  showsReply: boolean;
  /** Mails in full by message id; null for one that can't be had. */
  mails: Readonly<Record<string, Mail | null>>;
  showsQuotes: boolean;
  /** What the task being written comes from: the conversation or one message. Empty when none is. */
  taskSource: string;
}

const START: FeedState = {
  messages: [],
  total: 0,
  cursor: "",
  loading: true,
  loadingOlder: false,
  failed: false,
  landing: "",
  opened: "",
  showsReply: false,
  mails: {},
  showsQuotes: false,
  taskSource: "",
};

/** How many messages the conversation has; null until that is known. */
export function messageCount(feed: FeedPlace, { messages, total, cursor, loading, failed }: FeedState) {
  const known = feed.message_count || feed.total_items || total;
  if (known) return known;
  const isRead = !loading && (!failed || messages.length > 0);
  return isRead ? `${messages.length}${cursor && "+"}` : null;
}

export const isMailFeed = ({ channel }: FeedPlace) => channel === "email" || channel === "gmail";

/** What is known and shown of one conversation. Another conversation gets another one, so late replies change nothing. */
export function createFeed(id: string, isMail: boolean, request: typeof requestComms) {
  const store = createStore<FeedState>(() => START);
  const { getState: now, setState: set } = store;

  async function readPage(cursor?: string) {
    const page = { id, limit: PAGE_LENGTH, ...(cursor && { cursor }) };
    const reply = await request({ kind: "conversationPage", ...page });
    const { conversation, next_cursor } = conversationReply.parse(reply);
    return { items: conversation.items, total: conversation.total_items, cursor: next_cursor };
  }

  /** The newest messages, with the older ones back to where the conversation is opened. */
  async function readOpening(opensAt: FeedPlace["opensAt"]) {
    const newest = await readPage();
    let { items, cursor } = newest;
    while (opensAt && !items.some(opensAt)) {
      if (!cursor || items.length >= MAX_OPENING) return newest;
      const older = await readPage(cursor).catch(() => null);
      if (!older) return newest;
      items = [...older.items, ...items];
      cursor = older.cursor;
    }
    return { ...newest, items, cursor };
  }

  async function open(opened: string, showsReply = false): Promise<void> {
    set({ opened, showsReply, showsQuotes: false });
    if (!isMail || !opened || opened in now().mails) return;
    const mail = await request({ kind: "emailMessage", id: opened }).then(
      (reply) => mailReply.parse(reply),
      () => null,
    );
    if (now().opened === opened && !(opened in now().mails))
      set(({ mails }) => ({ mails: { ...mails, [opened]: mail } }));
  }

  /** Again, it takes in what has come since. The user goes on reading, or answering, what is open. */
  async function load(opensAt?: FeedPlace["opensAt"]): Promise<void> {
    try {
      const isOpening = now().messages.length === 0;
      const { items, total, cursor } = await (isOpening ? readOpening(opensAt) : readPage());
      const { messages } = now();
      const olderCount = messages.findIndex(({ id }) => id === items[0]?.id);
      set({ total, loading: false, failed: false });
      if (olderCount > 0) set({ messages: [...messages.slice(0, olderCount), ...items] });
      else set({ messages: items, cursor });
      if (messages.length > 0) return;
      const landing = ((opensAt && items.findLast(opensAt)) ?? items.at(-1))?.id ?? "";
      set({ landing });
      await open(landing);
    } catch {
      set(({ messages, failed }) => ({ loading: false, failed: failed || messages.length === 0 }));
    }
  }

  async function loadOlder(): Promise<void> {
    const { cursor, loadingOlder } = now();
    if (!cursor || loadingOlder) return;
    set({ loadingOlder: true });
    try {
      const older = await readPage(cursor);
      set(({ messages }) => ({ messages: [...older.items, ...messages], cursor: older.cursor }));
    } catch {
      set({ failed: true });
    }
    set({ loadingOlder: false });
  }

  /** True once it is added. */
  async function addTask(source: string, title: string): Promise<boolean> {
    try {
      await request({ kind: "actionCreate", id: source, title });
      if (now().taskSource === source) set({ taskSource: "" });
      return true;
    } catch {
      set({ failed: true });
      return false;
    }
  }

  return {
    store,
    load,
    loadOlder,
    toggle: (message: string) => void open(now().opened === message ? "" : message),
    openReply: (message: string) => void open(message, true),
    toggleQuotes: () => set(({ showsQuotes }) => ({ showsQuotes: !showsQuotes })),
    writeTask: (taskSource: string) => set({ taskSource }),
    addTask,
  };
}

export type Feed = ReturnType<typeof createFeed>;

/** Compares the dates as they are stored, so that a day doesn't depend on where the user is. */
export function beginsDay(message: Message, before: Message | undefined): boolean {
  const dayOf = ({ at }: Message) => at.slice(0, 10);
  return !before || dayOf(before) !== dayOf(message);
}
