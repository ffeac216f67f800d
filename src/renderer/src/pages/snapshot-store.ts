import type { PageAction } from "@renderer/navigation/navigation-target";
import type { LastReads } from "@renderer/records/last-reads";
import { onReturn } from "@renderer/util/on-return";
import { isFormOpen, onFormsClosed } from "@renderer/util/open-forms";
import { RELOAD_INTERVAL_MS } from "@renderer/util/use-live-read";
import type { ContentCommand } from "@shared/content/content-command";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { ContentSnapshot } from "@shared/content/types";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { Unsubscribe } from "@shared/util/emitter";
import { createSerialQueue, type SerialQueue } from "@shared/util/serial-queue";
import { createStaleGuard } from "@shared/util/stale-guard";
import { createStore } from "zustand/vanilla";
import { contentReply } from "./content-reply";

export interface PanelProps {
  mode: "pages" | "files" | "explorer";
  /** The page to show first. */
  pageId?: string;
  /** What the user begins there with. */
  action?: PageAction | undefined;
  /** One page inside another view, without tree and breadcrumb. */
  embedded: boolean;
}

/** What everything in a content panel works with. */
export interface ContentProps {
  snapshot: ContentSnapshot;
  /** A change is under way; no other starts before it has ended. */
  busy: boolean;
  canWrite: boolean;
  /** True when the store took the change. */
  command(command: ContentCommand): Promise<boolean>;
  run: Run;
  /** For what must not be refused because something else is under way: it follows. */
  inTurn: SerialQueue;
}

interface SnapshotState {
  /** The newest known state of the content store; null while it loads. */
  snapshot: ContentSnapshot | null;
  /** The code of the last failure. */
  error: string | null;
  busy: boolean;
  /** The last action wrote a backup. */
  backupSaved: boolean;
}

/** True when the action succeeded. */
type Run = (action: () => Promise<IpcResult<ContentSnapshot | boolean | null>>) => Promise<boolean>;

/** Account and hosted workspace behind the store; another one starts over, whatever its revision. */
const originOf = ({ hosted }: ContentSnapshot) => JSON.stringify(hosted);

/** The workspaces with a change on its way, also from a view that has gone: what was last read there is about to be old. */
const changing = new Set<string>();

/**
 * What one view knows of a workspace's content store, kept current, and the one way to change it. While the service is
 * away, it begins with the hosted pages that were last read; and until it has answered, where they are enough.
 */
export function createSnapshotStore(
  workspaceId: string,
  lastReads: LastReads | null,
  isEnough: (last: ContentSnapshot) => boolean = () => false,
) {
  const lastReadKey = JSON.stringify([workspaceId, "pages"]);
  const lastRead = lastReads?.first(lastReadKey, null)?.value as ContentSnapshot | undefined;
  const first = lastRead && isEnough(lastRead) && !changing.has(workspaceId) ? lastRead : null;
  const store = createStore<SnapshotState>(() => ({
    snapshot: first,
    error: null,
    busy: false,
    backupSaved: false,
  }));
  const loads = createStaleGuard();
  /** The connection has changed since the snapshot was read. */
  let isOutdated = false;
  /** The code that a read has left. Why a change was refused stands until the next one, whatever is read meanwhile. */
  let readError: string | null = null;

  /**
   * A slow reply never replaces a newer state, which would have come since it was asked for. Otherwise a lower revision
   * is right too: the folder may hold another store now.
   */
  function accept(next: ContentSnapshot, before: ContentSnapshot | null): void {
    const { snapshot } = store.getState();
    const nothingSince = !snapshot || snapshot === before;
    if (nothingSince || originOf(next) !== originOf(snapshot) || next.revision >= snapshot.revision) {
      store.setState({ snapshot: next });
      if (next.hosted)
        lastReads?.keep(workspaceId, lastReadKey, { value: next, error: null, loading: false });
    }
  }

  async function load(): Promise<void> {
    const isNewest = loads.begin();
    const { snapshot } = store.getState();
    const reply = await contentReply(() => oruDesktop.content.get(workspaceId));
    if (!isNewest()) return;
    if (reply.ok) {
      isOutdated = false;
      accept(reply.value, snapshot);
      store.setState(({ error }) => ({ error: error === readError || error === "offline" ? null : error }));
      readError = null;
      return;
    }
    const { error } = reply;
    readError = error;
    lastReads?.keep(workspaceId, lastReadKey, { value: null, error, loading: false });
    const last = error === "offline" ? (lastReads?.last(lastReadKey) as ContentSnapshot | null) : null;
    // Who is refused may no longer see what was read before.
    store.setState(({ snapshot }) => ({ snapshot: (snapshot === first ? null : snapshot) ?? last, error }));
  }

  /** Who may see hosted pages can have changed, so none stays on screen, or only until an open form is closed. */
  function startOver(): void {
    isOutdated = true;
    if (!isFormOpen() && store.getState().snapshot?.hosted) store.setState({ snapshot: null });
    void load();
  }

  const run: Run = async (action) => {
    const { busy, snapshot } = store.getState();
    if (busy) return false;
    store.setState({ busy: true, error: null, backupSaved: false });
    changing.add(workspaceId);
    const reply = await contentReply(action);
    changing.delete(workspaceId);
    if (reply.ok && typeof reply.value === "object" && reply.value) accept(reply.value, snapshot);
    store.setState({
      busy: false,
      error: reply.ok ? null : reply.error,
      backupSaved: reply.ok && reply.value === true,
    });
    return reply.ok;
  };

  /** What was refused for what somebody else has done says so, and the next try begins with that. */
  const runAnew: Run = (action) =>
    run(async () => {
      const revision = () => store.getState().snapshot?.revision;
      const before = revision();
      const reply = await action();
      if (reply.ok || reply.error === "offline") return reply;
      await load();
      return revision() === before ? reply : { ok: false, error: "changed" };
    });

  const turns = createSerialQueue();
  const whenIdle = () =>
    new Promise<void>((resolve) => {
      const stop = store.subscribe(({ busy }) => {
        if (busy) return;
        stop();
        resolve();
      });
    });
  const inTurn: SerialQueue = (task) =>
    turns(async () => {
      while (store.getState().busy) await whenIdle();
      return task();
    });

  /** A hosted workspace keeps its user's private documents in the personal space, which has no notice of its own then. */
  const isConcerned = (changedId: string) =>
    !changedId || changedId === workspaceId || workspaceId === PERSONAL_CONTENT_WORKSPACE_ID;

  /** The host tells of no change that others make to hosted pages. */
  function lookForChanges(): void {
    if (!document.hidden && store.getState().snapshot?.hosted) void load();
  }

  /** Loads now and after every change, until the returned function is called. */
  function follow(): Unsubscribe {
    void load();
    const undos = [
      onReturn(lookForChanges, RELOAD_INTERVAL_MS),
      oruDesktop.content.onChanged((changedId) => {
        if (isConcerned(changedId)) void load();
      }),
      // The other reason, "content", also stands for a network that only came or went.
      oruDesktop.zol.onChanged((_changedId, reason) => reason === "connection" && startOver()),
      onFormsClosed(() => isOutdated && startOver()),
    ];
    return () => {
      loads.drop();
      for (const undo of undos) undo();
    };
  }

  return { store, run, runAnew, inTurn, follow, load };
}
