import { onRecordsChanged } from "@renderer/records/use-zol-read";
import { noteTypedForm, onDiscarded } from "@renderer/util/open-forms";
import type { FamilyCommand, FamilyReceipt } from "@shared/records/family-commands";
import type { FamilyKind, FamilyRecord } from "@shared/records/family-records";
import type { ZolResult } from "@shared/records/zol-result";
import type { Unsubscribe } from "@shared/util/emitter";
import { createStaleGuard } from "@shared/util/stale-guard";
import { createStore } from "zustand";
import { type KeptRecord, keptRecords } from "./kept-records";
import { draftOf, isTyped, type RecordDraft, type RecordTexts, writtenRecord } from "./record-draft";
import { type FamilyRights, isAuthored, mayChange } from "./record-rights";

export interface OwnedRecordsState {
  kind: FamilyKind;
  includeArchived: boolean;
  offset: number;
  selectedId: string | null;
  draft: RecordDraft | null;
  /** How many new records the user has begun here. */
  begun: number;
  /** The next press archives the selected record. */
  armed: boolean;
  saving: boolean;
  /** The command whose outcome is open: until it is known, nothing else is sent. */
  openRequest: string | null;
  /** The host has told whether there is one, left over from earlier. */
  isOpenKnown: boolean;
  /** The service is being asked what became of it. */
  checking: boolean;
  /** It was asked, and no receipt came back. */
  unconfirmed: boolean;
  /** The code of the last failure. */
  error: string | null;
  /** Of the last command that was carried out. */
  receipt: FamilyReceipt | null;
}

type Unsent<Command> = Command extends FamilyCommand ? Omit<Command, "format" | "requestId"> : never;

const answerOf = <Value>(reply: Promise<ZolResult<Value>>): Promise<ZolResult<Value>> =>
  reply.catch(() => ({ ok: false, error: "offline", definitive: false }));

const QUIET = { armed: false, error: null, receipt: null };

/** May a command be sent now? */
export const isFree = ({ saving, openRequest, isOpenKnown }: OwnedRecordsState) =>
  isOpenKnown && !saving && openRequest === null;

/** The last request to the service, of whichever area; while it runs, it may settle what is open. */
let underWay: Promise<unknown> = Promise.resolve();

/** What the user is doing with the records that a household writes itself, and the way in which they are changed. */
export function createOwnedRecords(workspaceId: string, kind: FamilyKind, resumed: KeptRecord | null = null) {
  const store = createStore<OwnedRecordsState>()(() => ({
    ...QUIET,
    kind,
    includeArchived: false,
    offset: 0,
    selectedId: resumed?.draft.record?.reference.recordId ?? null,
    draft: null,
    begun: 0,
    ...resumed,
    saving: false,
    openRequest: null,
    isOpenKnown: false,
    checking: false,
    unconfirmed: false,
  }));
  const { getState: get, setState: set } = store;
  const { zol } = oruDesktop;
  // A draft outlasts its area, so quitting has to ask from anywhere.
  let forgetTyped: Unsubscribe | undefined;
  function noteTyped({ draft }: OwnedRecordsState): void {
    const typed = draft !== null && isTyped(draft);
    if (typed) forgetTyped ??= noteTypedForm();
    else {
      forgetTyped?.();
      forgetTyped = undefined;
    }
  }
  store.subscribe(noteTyped);
  const checks = createStaleGuard();
  /** The last look at what is open, which waits for a slow save of another area. */
  let look: Promise<void> = Promise.resolve();

  function send(request: Promise<ZolResult<FamilyReceipt>>): Promise<ZolResult<FamilyReceipt>> {
    const reply = answerOf(request);
    underWay = reply;
    return reply;
  }

  /** Asks the host, which needs no network for it, whether a command is open. `error` is what then stays on screen. */
  async function checkOpen(error: string | null = null): Promise<void> {
    const isNewest = checks.begin();
    set({ isOpenKnown: false });
    await underWay;
    if (!isNewest()) return;
    const reply = await answerOf(zol.familyOwnedPending(workspaceId));
    if (!isNewest()) return;
    if (reply.ok) set({ openRequest: reply.value?.requestId ?? null, isOpenKnown: true, error });
    else set({ error: reply.error });
  }

  /** Learns of an open command now and after each change of the connection, until it is undone. */
  function follow(): Unsubscribe {
    noteTyped(get());
    look = checkOpen();
    void look.then(settleUnseen);
    const unsubscribe = onRecordsChanged([workspaceId], (reason) => {
      if (reason === "connection") look = checkOpen();
    });
    return () => {
      checks.drop();
      unsubscribe();
    };
  }

  /** A window that ended during its save was not told that the record is there. */
  async function settleUnseen(): Promise<void> {
    const { draft } = get();
    const requestId = resumed?.draft.requestId;
    if (!requestId || draft !== resumed.draft || !isFree(get())) return;
    const reply = await answerOf(zol.familyOwnedReceipt(workspaceId, requestId));
    if (reply.ok && get().draft?.requestId === requestId) settle(reply.value);
  }

  /** The revisions to which the commands from here have led, by record. */
  const written = new Map<string, number>();

  function settle(receipt: FamilyReceipt): void {
    const { draft } = get();
    written.set(receipt.reference.recordId, receipt.revision);
    set({ ...QUIET, receipt, openRequest: null });
    // A command left over from elsewhere may be the one that was open; what is typed here was not in it.
    if (draft && draft.requestId !== receipt.requestId) return;
    set({ draft: null, selectedId: receipt.reference.recordId });
  }

  async function submit(command: Unsent<FamilyCommand>): Promise<void> {
    const requestId = crypto.randomUUID();
    const { draft } = get();
    set({
      saving: true,
      error: null,
      receipt: null,
      unconfirmed: false,
      openRequest: requestId,
      // One that restores a record carries nothing of what is typed.
      draft: draft && "record" in command ? { ...draft, requestId } : draft,
    });
    const request = { ...command, format: "family-command/1", requestId } as FamilyCommand;
    const reply = await send(zol.familyOwnedCommand(workspaceId, request));
    if (reply.ok) settle(reply.value);
    else if (reply.definitive) set({ openRequest: null, error: reply.error });
    // The host may have failed before it sent anything. Only what it has noted can have arrived.
    else await checkOpen(reply.error);
    set({ saving: false });
  }

  async function save(rights: FamilyRights): Promise<void> {
    if (!get().isOpenKnown) {
      set({ saving: true });
      await look;
      set({ saving: false });
    }
    const { draft, kind } = get();
    if (!draft?.title.trim() || !rights.write || !isFree(get())) return;
    const { record } = draft;
    if (!record) {
      if (!isAuthored(kind)) return;
      return submit({ type: "record.create", expectedRevision: 0, record: writtenRecord(draft, kind) });
    }
    const { reference, revision } = record;
    if (!mayChange(record, rights) || !isAuthored(reference.entity)) return;
    await submit({
      type: "record.update",
      recordId: reference.recordId,
      expectedRevision: revision,
      record: writtenRecord(draft, reference.entity),
    });
  }

  /** Archives at the second press, and restores at the first. */
  async function toggleArchived(record: FamilyRecord, rights: FamilyRights): Promise<void> {
    const { reference, revision, archived } = record;
    if (!isFree(get()) || !mayChange(record, rights)) return;
    if (!archived && !get().armed) return set({ armed: true });
    await submit({
      type: archived ? "record.restore" : "record.archive",
      recordId: reference.recordId,
      expectedRevision: revision,
    });
  }

  /** Asks what became of the open command; the host sends one that never arrived again. */
  async function checkReceipt(): Promise<void> {
    const { openRequest, checking, error } = get();
    if (openRequest === null || checking) return;
    set({ checking: true });
    const reply = await send(zol.familyOwnedReceipt(workspaceId, openRequest));
    if (reply.ok) settle(reply.value);
    else {
      set({ unconfirmed: true });
      await checkOpen(error);
      // It was refused for good meanwhile, and the user has to know why.
      if (isFree(get())) set({ error: reply.error });
    }
    set({ checking: false });
  }

  return {
    store,
    follow,
    save,
    toggleArchived,
    checkReceipt,
    /** False until a record that was changed here has been read anew. */
    isCurrent: ({ reference, revision }: FamilyRecord) => revision >= (written.get(reference.recordId) ?? 0),

    pickKind: (kind: FamilyKind) => set({ ...QUIET, kind, offset: 0, selectedId: null, draft: null }),
    includeArchived: (includeArchived: boolean) => set({ includeArchived, offset: 0 }),
    turnTo: (offset: number) => set({ offset }),
    select: (selectedId: string) => set({ ...QUIET, selectedId, draft: null }),
    add: () => set(({ begun }) => ({ ...QUIET, selectedId: null, draft: draftOf(null), begun: begun + 1 })),
    edit: (record: FamilyRecord) => set({ ...QUIET, draft: draftOf(record, get().draft) }),
    type: (typed: Partial<RecordTexts>) => set(({ draft }) => ({ draft: draft && { ...draft, ...typed } })),
    cancel: () => set({ draft: null, error: null }),
  };
}

export type OwnedRecords = ReturnType<typeof createOwnedRecords>;

const lastOpened = new Map<string, OwnedRecords>();
onDiscarded((what) => {
  if (what === "form") for (const records of lastOpened.values()) records.cancel();
});

/** Begins anew in the area of this kind, unless the user left it with a draft: that is there again. */
export function openOwnedRecords(workspaceId: string, kind: FamilyKind): OwnedRecords {
  const area = JSON.stringify(["family-record", workspaceId, kind]);
  const left = lastOpened.get(area);
  if (left?.store.getState().draft) return left;
  const records = createOwnedRecords(workspaceId, kind, keptRecords.readDraft(area));
  records.store.subscribe(({ kind, draft }, before) => {
    if (draft !== before.draft) keptRecords.writeDraft(area, draft && { kind, draft });
  });
  lastOpened.set(area, records);
  return records;
}
