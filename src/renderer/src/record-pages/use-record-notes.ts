import { baseTextOf, draftKey, isSameVersion, readDraft, writeDraft } from "@renderer/content/drafts";
import { onNewerPage } from "@renderer/content/working-page";
import { pagesWithDrafts } from "@renderer/pages/draft-holders";
import { createSnapshotStore } from "@renderer/pages/snapshot-store";
import { LastReadsContext } from "@renderer/records/last-reads";
import type { ContentCommand } from "@shared/content/content-command";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import { pageForRecord } from "@shared/content/record-owner";
import { advisorNotesForTrip, isAdvisorNotesPage } from "@shared/content/trip-notebook";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolRecord } from "@shared/records/zol-record";
import { use, useEffect, useEffectEvent, useRef, useState } from "react";
import { useStore } from "zustand";

/** The pages written about a record, and what begins them. */
export function useRecordNotes(workspaceId: string, record: ZolRecord) {
  const lastReads = use(LastReadsContext);
  const [{ store, run, follow }] = useState(() => createSnapshotStore(workspaceId, lastReads));
  const { snapshot, error, busy } = useStore(store);
  const { reference } = record;
  const root = snapshot ? pageForRecord(snapshot.pages, reference) : undefined;
  const isAlive = useRef(false);
  useEffect(() => {
    isAlive.current = true;
    const unfollow = follow();
    return () => {
      isAlive.current = false;
      unfollow();
    };
  }, [follow]);

  const send = (command: ContentCommand) => run(() => oruDesktop.content.command(workspaceId, command));

  // The store prepares a trip's notebook only once; after a failure, the next snapshot is another chance.
  const prepared = useRef(new Set<string>());
  const [triedId, setTriedId] = useState<string>();
  const prepare = useEffectEvent(async (of: ContentSnapshot, { id, revision }: ContentPage) => {
    if (prepared.current.has(id)) return;
    prepared.current.add(id);
    const protectedPageIds = pagesWithDrafts(of);
    const isDone = await send({
      type: "prepare-trip-notebook",
      id,
      expectedRevision: revision,
      protectedPageIds,
    });
    if (!isDone) prepared.current.delete(id);
    setTriedId(id);
  });
  // In an outage it would only leave a write behind that the user has to take up again.
  const isAway = error === "offline";
  useEffect(() => {
    if (!isAway && snapshot && root && !root.trashRootId && reference.entity === "trip")
      void prepare(snapshot, root);
  }, [isAway, snapshot, root, reference.entity]);

  const lacksNotes =
    !!snapshot &&
    !!root &&
    !root.trashRootId &&
    reference.entity === "trip" &&
    !advisorNotesForTrip(snapshot.pages, root);

  return {
    snapshot,
    root,
    /** The notes page of a trip is still to come; without it, it would seem to be in the trash. */
    preparing: lacksNotes && !isAway && triedId !== root.id,
    /** They can't be prepared in an outage. */
    awaitsNotes:
      lacksNotes &&
      isAway &&
      !snapshot.pages.some((page) => page.parentId === root.id && isAdvisorNotesPage(page)),
    failed: error !== null,
    busy,
    reload: () => run(() => oruDesktop.content.get(workspaceId)),
    async begin() {
      if (!snapshot) return;
      if (!snapshot.initialized && !(await send({ type: "initialize", starter: "blank" }))) return;
      if (!isAlive.current) return;
      await send({
        type: "create-page",
        id: crypto.randomUUID(),
        parentId: null,
        title: record.title.slice(0, MAX_TITLE_LENGTH),
        body: "",
        document: null,
        recordBinding: reference,
      });
    },
    async link(page: ContentPage) {
      const { id, revision } = page;
      const isLinked = await send({ type: "bind-record", id, expectedRevision: revision, reference });
      if (!isLinked || !snapshot) return;
      // That changed no text, so a draft that began from this one goes on from the new revision.
      const key = draftKey(snapshot, id);
      const draft = readDraft(key);
      if (!draft || !isSameVersion(draft, { revision, baseText: baseTextOf(snapshot, page) })) return;
      const linked = { ...page, revision: revision + 1, recordBinding: reference };
      writeDraft(key, { ...onNewerPage(draft, linked), baseText: baseTextOf(snapshot, linked) });
    },
  };
}
