/*
 * Draws the editor for a reply to one mail on top of the store that createReplyDraft makes.
 * DraftComposer creates that reply once, opens it on mounting and passes typing and saving to it;
 * the state that comes back decides what is enabled and which notices appear. Opening has to find
 * the owner, and with it the key, before the text area accepts anything. EarlierReply and WayOn
 * work on the same reply, so their buttons act on the text shown here.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { useAppStore } from "@renderer/store/app-store";
import { openExternal } from "@renderer/util/open-external";
import { MAX_REPLY_TEXT } from "@shared/comms/limits";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { requestComms } from "../request";
import type { Feed } from "./feed";
import type { Mail } from "./message";
import { createReplyDraft, type ReplyDraft } from "./reply-draft";
import type { ReplyHeader } from "./reply-header";
import { readStoredOwner } from "./stored-owner";

interface DraftComposerProps {
  /** The mail in full. */
  email: Mail;
  /** The owner has sent it. */
  isOwn: boolean;
  /** Of its thread. */
  reader: Feed;
  request: typeof requestComms;
}

/** A reply that can be kept as a draft in the owner's mailbox. It is never sent from here. */
export function DraftComposer({ email, isOwn, reader, request }: DraftComposerProps) {
  const { t } = useTranslation();
  // The initializer runs once per mounted composer. A reply made anew on each render would start
  // from an empty store and forget that the user has written. Later changes to the props don't
  // reach it.
  const [reply] = useState(() => {
    const sent = reader.store.getState().messages.filter(({ from_me }) => from_me);
    // Sender names of the owner's messages in the thread, plus both addresses of this mail if it
    // is their own. Two sent messages and an own mail give four entries; duplicates stay in.
    const ownSenders = [...sent.map(({ sender }) => sender), ...(isOwn ? [email.from, email.reply_to] : [])];
    return createReplyDraft(email, request, readStoredOwner, ownSenders);
  });
  // What open returns becomes the cleanup: on unmounting, a look-up still under way may no longer
  // change the state. A save already begun goes on.
  useEffect(() => reply.open(), [reply]);
  const state = useStore(reply.store);
  const { status, text, key, busy, isKept } = state;
  const lacksMailbox = status === "unavailable";
  // Whoever comes back online, has signed in, or has connected the mailbox in the browser, need not ask for it again.
  useEffect(() => {
    // Listeners exist only while the status is "unavailable". Any other status, "syncing"
    // included, runs the cleanup, so returning to the window doesn't start a look-up over a reply
    // that has its mailbox.
    if (!lacksMailbox) return;
    const listening = new AbortController();
    for (const name of ["focus", "online"])
      window.addEventListener(name, reply.open, { signal: listening.signal });
    const ignoreChanges = oruDesktop.hosted.onChanged(reply.open);
    return () => {
      listening.abort();
      ignoreChanges();
    };
  }, [lacksMailbox, reply]);
  const region = useRef<HTMLElement>(null);
  useKeptFocus(region, () => region.current?.querySelector("textarea"));
  // The key stays empty until the owner is known, and the text area is disabled until then and
  // can't take focus. The effect below therefore waits for this to turn true.
  const isWritable = key !== "";
  useEffect(() => {
    const { current } = region;
    // Read with getState and not subscribed to, so a later change of showsReply neither scrolls
    // the page nor moves the focus by itself.
    if (!isWritable || !current || !reader.store.getState().showsReply) return;
    current.scrollIntoView({ block: "nearest" });
    // The button that led here took the focus along, unless the user has gone on to something else.
    if (document.activeElement === document.body)
      current.querySelector("textarea")?.focus({ preventScroll: true });
  }, [reader, isWritable]);

  return (
    <section ref={region} aria-label={t("commsPerson.replyDraft")} className="grid gap-2">
      <div className="lineup">
        <h4 className="strong">{t("commsPerson.replyDraft")}</h4>
        <Recipients header={reply.header} />
      </div>
      <EarlierReply reply={reply} reader={reader} />
      <TextArea
        aria-label={t("commsPerson.replyBody")}
        rows={4}
        resizable
        maxLength={MAX_REPLY_TEXT}
        disabled={!key || busy || status === "syncing"}
        value={text}
        onChange={(event) => reply.edit(event.target.value)}
      />
      <Toolbar>
        <Button
          variant={status === "gone" ? undefined : "primary"}
          busy={status === "syncing"}
          disabled={status !== "syncing" && !reply.canSave(state)}
          onClick={reply.save}
        >
          {t("commsPerson.saveGmailDraft")}
        </Button>
        {(isKept || status !== "local") && (
          <span className="small quiet" role="status">
            {t(`commsPerson.draftStatus.${status}`)}
          </span>
        )}
      </Toolbar>
      {!isKept && status !== "saved" && <Notice variant="bad">{t("commsPerson.replyNotKept")}</Notice>}
      {reply.problem && <Notice variant="warn">{t(`commsPerson.replyProblem.${reply.problem}`)}</Notice>}
      <WayOn reply={reply} />
    </section>
  );
}

function Recipients({ header: { account, to, cc } }: { header: ReplyHeader }) {
  const { t } = useTranslation();
  return (
    <p className="small quiet wrap-anywhere">
      {account} → {to.join(", ")}
      {cc.length > 0 && ` · ${t("commsPerson.cc")}: ${cc.join(", ")}`}
    </p>
  );
}

/** Whoever has begun a reply before another mail came would else write it again. */
function EarlierReply({ reply, reader }: { reply: ReplyDraft; reader: Feed }) {
  const { t } = useTranslation();
  // Subscribing to the messages repeats the search when the thread grows. Only mails before this
  // one count, newest first: with replies begun to the first and second of three mails, the third
  // offers the second.
  const earlier = reply.findEarlier(useStore(reader.store, ({ messages }) => messages));
  if (!earlier) return null;
  const sender = earlier.sender || t("commsPerson.unknownSender");
  const open = () => reader.openReply(earlier.id);
  return (
    <Notice action={<LinkButton onClick={open}>{t("commsPerson.openEarlierReply")}</LinkButton>}>
      {t("commsPerson.earlierReply", { sender })}
    </Notice>
  );
}

/** What stands in the way of saving, and what the user can do about it. */
function WayOn({ reply }: { reply: ReplyDraft }) {
  const { t } = useTranslation();
  const { status, busy, isKept, isUnreachable, isOffline, connectUrl, grantRequired } = useStore(reply.store);
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id ?? "");
  if (status === "gone") return <Notice>{t("commsPerson.draftGoneHelp")}</Notice>;
  // The answer to a save was lost, so a draft may or may not exist. Once the user says there is
  // none, denyDraft clears the stored mark and sets the status back to "local".
  if (status === "uncertain")
    return (
      <>
        <Notice variant="warn">{t("commsPerson.draftUncertainHelp")}</Notice>
        <Toolbar>
          <Button onClick={reply.denyDraft}>{t("commsPerson.noDraftInGmail")}</Button>
        </Toolbar>
      </>
    );
  // Either choice looks the draft up again first. "own" keeps the typed text and goes on from the
  // draft found; "mailbox" replaces the text with the draft's, or keeps it if no draft is left. If
  // the look-up fails, the conflict stays and both buttons can be used again.
  if (status === "conflict")
    return (
      <>
        <Notice variant="warn">{t("commsPerson.draftConflictHelp")}</Notice>
        <Toolbar>
          <Button disabled={busy} onClick={() => reply.choose("own")}>
            {t("commsPerson.keepOwnReply")}
          </Button>
          <Button disabled={busy} onClick={() => reply.choose("mailbox")}>
            {t("commsPerson.takeGmailReply")}
          </Button>
        </Toolbar>
        {isUnreachable && (
          <Notice variant="bad" slim>
            {t("commsPerson.draftStatus.unavailable")}
          </Notice>
        )}
      </>
    );
  // From here on the status is "unavailable", and the first reason that applies wins: offline,
  // then a missing sign-in, then no connected mailbox.
  if (status !== "unavailable") return null;
  // The words for these two promise that the reply is kept here.
  if (isOffline)
    return (
      <div className="grid justify-items-start gap-2">
        {isKept && <p className="small soft">{t("commsPerson.privateMailOffline")}</p>}
        <Button onClick={reply.open}>{t("common.retry")}</Button>
      </div>
    );
  if (grantRequired)
    return (
      <SignInNotice workspaceId={workspaceId} error="sign-in-again">
        {isKept && <p className="small soft">{t("commsPerson.privateMailGrantRequired")}</p>}
      </SignInNotice>
    );
  // Without a usable connectUrl only the explanation is shown. After connecting in the browser,
  // the return to this window fires "focus", and the composer looks for the mailbox again.
  return (
    <div className="grid justify-items-start gap-2">
      <p className="small soft">{t("commsPerson.privateMailboxRequired")}</p>
      {connectUrl && (
        <Button onClick={() => openExternal(connectUrl)}>{t("commsPerson.connectPrivateGmail")}</Button>
      )}
    </div>
  );
}
