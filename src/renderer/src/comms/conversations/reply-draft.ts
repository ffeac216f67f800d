import { formatIpcError } from "@renderer/util/ipc-error";
import { readLocal, writeLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { webLink } from "@renderer/util/web-link";
import type { Unsubscribe } from "@shared/util/emitter";
import { errorMessage } from "@shared/util/errors";
import { createStaleGuard } from "@shared/util/stale-guard";
import { createStore } from "zustand/vanilla";
import { mailboxesReply } from "../mailboxes";
import type { requestComms } from "../request";
import { needsSignIn } from "../sharing/failure-text";
import type { Mail, Message } from "./message";
import { headerProblem, replyHeader } from "./reply-header";
import {
  type DraftStatus,
  holdsReply,
  type MailboxDraft,
  type Match,
  matchText,
  mayBeginSave,
  readMailboxDraft,
  readMatch,
  saveTarget,
  statusOnOpening,
} from "./reply-rules";

interface ReplyState {
  status: DraftStatus;
  text: string;
  /** Where this computer keeps the text; empty until the owner is known, and nothing can be written before. */
  key: string;
  /** False while this computer has refused to keep the text. */
  isKept: boolean;
  mailboxId: string;
  /** The draft that the text goes on from. It is kept with the text: only another revision of it is a conflict. */
  match: Match | null;
  connectUrl: string | null;
  grantRequired: boolean;
  /** The service could not be reached when the mail was opened. */
  isOffline: boolean;
  /** The mailbox could not be asked when the user settled a conflict. */
  isUnreachable: boolean;
  busy: boolean;
}

const START: ReplyState = {
  status: "local",
  text: "",
  key: "",
  isKept: true,
  mailboxId: "",
  match: null,
  connectUrl: null,
  grantRequired: false,
  isOffline: false,
  isUnreachable: false,
  busy: false,
};

/** Saves under way by key. They go on when their mail is closed, and whoever opens it again waits for them. */
const saves = new Map<string, Promise<void>>();

/**
 * The reply to one mail. It is kept on this computer as it is typed, and in the mailbox when the user says so.
 * `readOwner` answers the owner as this computer knows them, so that they can write while the service is out of reach.
 */
export function createReplyDraft(
  email: Mail,
  request: typeof requestComms,
  readOwner: () => Promise<string>,
  ownSenders?: string[],
) {
  const header = replyHeader(email, ownSenders);
  const problem = headerProblem(email, header);
  const { thread_id: threadId, source_id: parentMessageId } = email;
  const store = createStore<ReplyState>(() => START);
  const { getState: now, setState: set } = store;
  /** Only the newest look-up may change what is shown, and none once a save has begun. */
  const lookups = createStaleGuard();
  let hasWritten = false;

  const marker = () => `${now().key}:uncertain`;
  const isMarked = () => readLocal(marker()) !== null;
  const mark = () => keepText(marker(), new Date().toISOString());
  const unmark = () => keepText(marker(), null);

  function keep(text: string): void {
    const { key } = now();
    set({ text, isKept: keepText(key, text, (isKept) => now().text === text && set({ isKept })) });
  }

  const matchKey = (key: string) => `${key}:match`;

  const timeKey = (key: string) => `${key}:at`;

  function follow(draft: MailboxDraft | null): void {
    keepText(matchKey(now().key), draft && matchText(draft));
    set({ match: draft });
  }

  function matchWith(draft: MailboxDraft): void {
    unmark();
    follow(draft);
    set({ status: "saved" });
  }

  /** Another owner's text is another text. */
  function showTextOf(owner: string): void {
    const key = `comms:reply:v1:${owner}:${header.account}:${threadId}:${parentMessageId}`;
    if (!owner || key === now().key) return;
    set({ key, text: readLocal(key) ?? "", match: readMatch(readLocal(matchKey(key))) });
  }

  const findDraft = async () =>
    readMailboxDraft(
      await request({ kind: "privateDraftFind", mailboxId: now().mailboxId, parentMessageId }),
    );

  async function lookUp(isNewest: () => boolean): Promise<void> {
    const owner = await readOwner();
    if (!isNewest()) return;
    showTextOf(owner);
    const reply = mailboxesReply.parse(await request({ kind: "privateMailboxes" }));
    if (!isNewest()) return;
    showTextOf(reply.ownerAccountId);
    set({
      connectUrl: webLink(reply.connectUrl),
      grantRequired: reply.grantRequired,
      isOffline: false,
    });
    const mailbox = reply.data.mailboxes.find(
      ({ address, connected }) => connected && address.toLowerCase() === header.account,
    );
    if (!mailbox) return set({ status: "unavailable" });
    const earlierSave = saves.get(now().key);
    if (earlierSave) set({ status: "syncing" });
    else if (isMarked()) set({ status: "uncertain" });

    await earlierSave;
    if (!isNewest()) return;
    set({ mailboxId: mailbox.id });
    const draft = await findDraft();
    if (!isNewest()) return;
    const { text, match } = now();
    // What was written since the mail was opened has never been in the mailbox.
    const lastSaved = hasWritten && !draft ? null : match;
    const status = statusOnOpening({ text, match: lastSaved, draft, isMarked: isMarked() });
    if (draft && status === "saved") {
      keep(draft.bodyText);
      matchWith(draft);
    } else {
      if (match && !draft && status !== "gone") follow(null);
      set({ status });
    }
  }

  /** Looks for the owner's mailbox and its draft, until the returned function is called. */
  function open(): Unsubscribe {
    const isNewest = lookups.begin();
    lookUp(isNewest).catch((error: unknown) => {
      if (!isNewest()) return;
      const failure = formatIpcError(error);
      const grantRequired = needsSignIn(failure);
      set({ status: "unavailable", isOffline: failure === "offline", grantRequired });
    });
    return lookups.drop;
  }

  /** What the user writes or saves now is a draft of its own. */
  function leaveGone(): void {
    if (now().status !== "gone") return;
    follow(null);
    set({ status: "local" });
  }

  function edit(text: string): void {
    leaveGone();
    hasWritten = true;
    keep(text);
    writeLocal(timeKey(now().key), new Date().toISOString());
    if (now().status === "saved") set({ status: "local" });
  }

  /** The newest earlier mail of the thread to which a reply was begun, unless the user has written to the thread since. */
  function findEarlier(messages: Message[]): Message | undefined {
    const { key } = now();
    const sentAt = Date.parse(messages.findLast(({ from_me }) => from_me)?.at ?? "");
    const place = messages.findIndex(({ source_id }) => source_id === parentMessageId);
    return messages.slice(0, Math.max(place, 0)).findLast(({ source_id, at }) => {
      const earlierKey = key.slice(0, -parentMessageId.length) + source_id;
      const isSent = sentAt > Date.parse(readLocal(timeKey(earlierKey)) ?? at);
      return readLocal(earlierKey)?.trim() && !isSent;
    });
  }

  const canSave = ({ mailboxId, text, busy, status }: ReplyState) =>
    mailboxId !== "" &&
    header.to.length > 0 &&
    !problem &&
    text.trim() !== "" &&
    !busy &&
    mayBeginSave(status);

  /** The draft that now holds the text, or why none is known to. It never sends twice. */
  async function send(text: string): Promise<MailboxDraft | "conflict" | "uncertain" | "unavailable"> {
    const { mailboxId, match } = now();
    const wasMarked = isMarked();
    try {
      const target = saveTarget({ text, match, draft: await findDraft(), isMarked: isMarked() });
      if (typeof target === "string") return target;
      const { to, cc, subject } = header;
      const letter = { mailboxId, threadId, parentMessageId, to, cc, subject, bodyText: text };
      const saving = target
        ? { ...letter, draftId: target.draftId, expectedRevision: target.revision }
        : letter;
      // From here on there may be a draft, even if this page is gone before the answer.
      mark();
      const saved = readMailboxDraft(await request({ kind: "privateDraftSave", ...saving }));
      if (holdsReply(saved, text, threadId)) return saved;
    } catch (error) {
      if (errorMessage(error).includes("draft-conflict")) {
        unmark();
        return "conflict";
      }
      // Nothing is done for somebody who is signed out, so there is nothing to look for either.
      if (needsSignIn(formatIpcError(error))) {
        if (!wasMarked) unmark();
        set({ grantRequired: true, isOffline: false });
        return "unavailable";
      }
    }
    // It may have arrived although the answer didn't.
    const left = await findDraft().catch(() => null);
    return holdsReply(left, text, threadId) ? left : "uncertain";
  }

  async function settleSave(): Promise<void> {
    const outcome = await send(now().text);
    if (outcome === "uncertain") mark();
    if (typeof outcome === "string") set({ status: outcome });
    else matchWith(outcome);
    set({ busy: false });
  }

  async function save(): Promise<void> {
    if (!canSave(now())) return;
    lookups.drop();
    leaveGone();
    set({ busy: true, status: "syncing" });
    const { key } = now();
    const saving = settleSave();
    saves.set(key, saving);
    await saving;
    saves.delete(key);
  }

  /** The user has looked: the save whose answer was lost left no draft. One from before can still be gone on with. */
  function denyDraft(): void {
    unmark();
    set({ status: "local" });
  }

  /** Ends a conflict. Only the next save writes to the mailbox, and only over the draft that was there just now. */
  async function choose(version: "own" | "mailbox"): Promise<void> {
    set({ busy: true, isUnreachable: false });
    try {
      const draft = await findDraft();
      if (draft && version === "mailbox") {
        keep(draft.bodyText);
        matchWith(draft);
      } else {
        unmark();
        follow(draft);
        set({ status: "local" });
      }
    } catch {
      set({ isUnreachable: true });
    }
    set({ busy: false });
  }

  return { store, header, problem, canSave, open, edit, findEarlier, save, denyDraft, choose };
}

export type ReplyDraft = ReturnType<typeof createReplyDraft>;
