import {
  baseTextOf,
  draftKey,
  isSameVersion,
  type PageDraft,
  type PageVersion,
  partsOf,
  readDraft,
  useDraft,
  writeDraft,
} from "@renderer/content/drafts";
import {
  hasSameContent,
  joinedDraft,
  onNewerPage,
  savePageCommand,
  workingPage,
} from "@renderer/content/working-page";
import type { ContentCommand } from "@shared/content/content-command";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { EditorSession } from "../editor/editor-session";
import type { ContentProps } from "../snapshot-store";

interface WritingContext extends Pick<ContentProps, "canWrite" | "command" | "inTurn"> {
  snapshot: ContentSnapshot;
  savedPage: ContentPage;
}

/** The drafts that are being saved, also from a page that the user has left: whoever comes back writes on. */
const onTheirWay = new Set<string>();

/** A page as the user is changing it. Nothing is saved until they ask, and until then every edit is kept as a draft. */
export function usePageWriting({ snapshot, savedPage, canWrite, command, inTurn }: WritingContext) {
  const key = draftKey(snapshot, savedPage.id);
  const { draft, setDraft, draftFailed, pendingDraft, resumeDraft } = useDraft(
    key,
    !!snapshot.hosted && !onTheirWay.has(key),
  );
  const session = useRef<EditorSession>({ flush() {}, cursor: null });
  /** Counts what replaces the text in another way than by writing. */
  const [epoch, setEpoch] = useState(0);
  const [saving, setSaving] = useState(false);
  /** It can't be written there, but what was typed stays in view. */
  const isInTrash = savedPage.trashRootId !== null;
  const shownDraft = canWrite || isInTrash ? draft : null;
  const edited = workingPage(savedPage, shownDraft);
  const baseText = useMemo(() => baseTextOf(snapshot, savedPage), [savedPage]);
  const saved: PageDraft = { ...savedPage, baseText };
  const version: PageVersion = shownDraft ?? saved;

  /** The saved page as it last was here. Moved, also to the trash and back, it gets newer revisions of the same text. */
  const [seen, setSeen] = useState(saved);
  const isNewer = !isSameVersion(saved, seen);
  /** The version that the editor's text goes on from, how many others it has taken in, and how many editors there were. */
  const [opened, setOpened] = useState({ version, count: 0, editors: 1 });
  // Not before the editor has told what was typed a moment ago: with that, it stays.
  if (!isNewer && !isSameVersion(opened.version, version)) {
    // What was done on another branch can't be undone on this one.
    const isLater = version.revision > opened.version.revision;
    setOpened({ version, count: opened.count + 1, editors: opened.editors + (isLater ? 0 : 1) });
  }
  const hasMoved = savedPage.parentId !== seen.parentId || savedPage.trashRootId !== seen.trashRootId;
  const hasSameText = hasMoved && hasSameContent(seen, savedPage);
  const followPage = useEffectEvent(() => {
    setSeen(saved);
    const kept = latestDraft();
    if (!kept || !isSameVersion(kept, seen)) return;
    if (hasSameText) {
      keepText(saved);
      return writeDraft(key, onNewerPage(kept, savedPage));
    }
    // The service may have stored what was sent in another form, and a draft of an older version doesn't tell its base.
    writeDraft(key, { ...kept, base: partsOf(seen) });
  });
  useLayoutEffect(() => {
    if (isNewer) followPage();
  }, [isNewer]);

  const isBehind = hasSameText && isSameVersion(version, seen);
  const isOvertaken = canWrite && shownDraft !== null && !isSameVersion(shownDraft, saved) && !isBehind;
  // As after a save whose answer was lost on the way: the newer version is the user's own.
  const isOwnVersion = isOvertaken && hasSameContent(edited, savedPage);
  const settle = useEffectEvent(() => goOnFrom(saved, draft));
  useEffect(() => {
    if (isOwnVersion) settle();
  }, [isOwnVersion]);

  const newerPage = isOvertaken && !isOwnVersion ? savedPage : null;
  const overtaken = useMemo(
    () => (newerPage && shownDraft ? joinedDraft(shownDraft, saved) : null),
    [newerPage, shownDraft],
  );
  const page = overtaken?.joined ?? edited;
  /** Whether a save was refused a moment ago. It goes out again if nobody has to be asked. */
  const isRefused = useRef(false);
  const join = useEffectEvent(() => {
    const kept = latestDraft();
    if (!kept) return;
    const { joined, inConflict } = joinedDraft(kept, saved);
    if (inConflict) return;
    goOnWith(joined, kept);
    if (isRefused.current) void send(true);
  });
  useLayoutEffect(() => {
    if (saving) return;
    if (newerPage) join();
    isRefused.current = false;
  }, [newerPage, saving]);

  /** The newest draft, with what was typed a moment ago. */
  function latestDraft() {
    session.current.flush();
    return readDraft(key);
  }

  /** The editor holds the text of this version already, so it stays as it is, with all that can be undone in it. */
  const keepText = (next: PageVersion) => setOpened((last) => ({ ...last, version: next }));

  /** Once a draft has become this version, only what was written since then waits for the next save. */
  function goOnFrom(next: PageDraft, sent: PageDraft | null) {
    keepText(next);
    const left = latestDraft();
    const typedIn = (kept: PageDraft | null) => JSON.stringify({ ...kept, base: null, sent: null });
    const isNewer = left && typedIn(left) !== typedIn(sent);
    const { revision, baseText } = next;
    setDraft(isNewer ? { ...left, revision, baseText, base: partsOf(next), sent: undefined } : null);
  }

  /** The draft on the newer version of the page. Where the text is no longer the one that was typed, the editor opens it. */
  function goOnWith(joined: PageDraft, kept: PageDraft) {
    const textOf = ({ body, document }: ContentPage) => JSON.stringify([body, document]);
    if (textOf(joined) === textOf(kept)) keepText(saved);
    setDraft(hasSameContent(joined, savedPage) ? null : joined);
  }

  /**
   * Also for what the editor tells late: it was typed while the page could be changed, and before a newer one was there.
   */
  function edit(patch: Partial<ContentPage>) {
    if (pendingDraft) return;
    const [from, kept] = [isNewer ? seen : saved, readDraft(key)];
    setDraft({ ...workingPage(from, kept), ...(!kept && { base: partsOf(from) }), ...patch });
  }

  /** With all that is typed until its turn, also if the user has left the page by then. */
  async function send(isAgain = false) {
    if (!canWrite || pendingDraft) return;
    onTheirWay.add(key);
    await inTurn(() => sendNow(isAgain));
    onTheirWay.delete(key);
  }

  async function sendNow(isAgain: boolean) {
    const sent = latestDraft();
    if (!sent) return;
    const written = workingPage(saved, sent);
    writeDraft(key, { ...sent, sent: [...(sent.sent ?? []), partsOf(written)] });
    setSaving(true);
    const done = await command(savePageCommand(written));
    isRefused.current = !done && !isAgain;
    setSaving(false);
    const baseText = baseTextOf(snapshot, written);
    if (done) goOnFrom({ ...written, revision: written.revision + 1, baseText }, sent);
  }

  const editorKey = [opened.editors, epoch, canWrite || isInTrash || !draft];
  return {
    page,
    session,
    hasDraft: shownDraft !== null,
    draftFailed,
    /** A draft of an earlier visit waits for the user; until then nothing can be changed. */
    pendingDraft: canWrite && pendingDraft,
    /** While the page can't be written, as offline, it shows what is saved, and the draft waits. */
    waitingDraft: !canWrite && shownDraft === null && (pendingDraft || draft !== null),
    /** Someone else has changed the same as the user since they began. */
    inConflict: overtaken?.inConflict ?? false,
    /** With another one, the editor goes on with the page's text. */
    textKey: JSON.stringify([opened.count, ...editorKey]),
    /** With another one, it starts anew. */
    editorKey: JSON.stringify(editorKey),
    edit,
    change(patch: Partial<ContentPage>) {
      if (canWrite) edit(patch);
    },
    save: () => send(),
    discard() {
      latestDraft();
      setDraft(null);
      setEpoch(epoch + 1);
    },
    resume() {
      resumeDraft();
      // The button goes, and the keyboard with it. The writing goes on at the end of the text.
      session.current.cursor = "end";
      setEpoch(epoch + 1);
    },
    /** Has the next save go over the newer version. */
    keepDraft() {
      const kept = latestDraft();
      if (kept) goOnWith(joinedDraft(kept, saved).joined, kept);
    },
    /** For changes of the page's views, which raise its revision and leave the draft's text alone. */
    async changeViews(change: ContentCommand): Promise<boolean> {
      latestDraft();
      const done = await command(change);
      const kept = readDraft(key);
      if (done && change.type === "set-page-views" && kept?.revision === change.expectedRevision) {
        const next = { ...kept, revision: kept.revision + 1, queryViews: change.views };
        keepText(next);
        writeDraft(key, next);
      }
      return done;
    },
  };
}

export type PageWriting = ReturnType<typeof usePageWriting>;
