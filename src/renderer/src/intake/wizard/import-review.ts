import { isFormOpen } from "@renderer/util/open-forms";
import type { ReindexInput } from "@shared/intake/channels";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { createSerialQueue } from "@shared/util/serial-queue";
import { createStore } from "zustand";
import { type IntakeRequest, useFileIntake } from "../file-intake";
import { onConnectionReplaced } from "./connection-replaced";
import { editsOf, type ItemPatch, patchItem, withUnsentEdits } from "./review-items";

/** So long the user has to rest before the host is told of the decisions. */
const REST_MS = 1000;

interface ReviewState {
  /** With the decisions of the user that the host doesn't know yet. */
  batch: IntakeBatch | null;
  /** A step runs, and no other can begin. */
  busy: boolean;
  failed: boolean;
}

function indexedDocument({ saved, destination }: IntakeItem): ReindexInput | undefined {
  if (!saved || "reference" in saved) return saved && { reference: saved.reference };
  return { localId: saved.localId, visibility: destination?.kind === "page" ? "agency" : "personal" };
}

/**
 * One import as the user takes it from the first look to the last document. The host works on the batch; here are the
 * user's decisions until the host is told of them.
 */
export function createImportReview(request: IntakeRequest) {
  const { workspaceId, batchId, files, destination } = request;
  const { intake } = oruDesktop;
  const store = createStore<ReviewState>(() => ({ batch: null, busy: false, failed: false }));
  const { getState: now, setState: set } = store;

  /** Another import may be open when a late reply arrives. */
  function leave() {
    if (useFileIntake.getState().request === request) useFileIntake.getState().close();
  }

  function show(batch: IntakeBatch) {
    set({ batch });
    // What the host did before the page had the batch has been told already.
    if (batch.active) void follow();
  }

  async function answerTo<Value>(call: Promise<IpcResult<Value>>): Promise<IpcResult<Value>> {
    const reply = await call.catch(() => ({ ok: false as const, error: "offline" }));
    if (!reply.ok) set({ failed: true });
    return reply;
  }

  /** Null when the host refused. */
  async function take(call: Promise<IpcResult<IntakeBatch>>): Promise<IntakeBatch | null> {
    const reply = await answerTo(call);
    if (!reply.ok) return null;
    show(reply.value);
    return reply.value;
  }

  let isFollowing = false;
  let hasChanged = false;
  /** Keeps up with the host while it works on the batch. Many changes share one reading. */
  async function follow() {
    hasChanged = true;
    if (isFollowing) return;
    isFollowing = true;
    for (let shown = now().batch; hasChanged && shown?.active; shown = now().batch) {
      hasChanged = false;
      const reply = await intake.read(workspaceId, shown.id).catch(() => null);
      const { batch } = now();
      // Once the host has finished, the user's decisions count.
      if (reply?.ok && batch?.active && reply.value.revision >= batch.revision) set({ batch: reply.value });
    }
    isFollowing = false;
  }

  let hasStarted = false;
  async function start() {
    if (hasStarted) return;
    hasStarted = true;
    const opening = batchId
      ? intake.read(workspaceId, batchId)
      : intake.start(workspaceId, { files, destination });
    const reply = await answerTo<IntakeBatch | null>(opening);
    if (!reply.ok) return;
    if (reply.value) show(reply.value);
    else leave();
  }

  const sendEdits = ({ id, revision, ai, items }: IntakeBatch) =>
    intake.review(workspaceId, { id, revision, items: editsOf(items), ai });

  /** Of two that name the same revision, the host would refuse the second. */
  const inTurn = createSerialQueue();
  let rest: ReturnType<typeof setTimeout> | undefined;
  /** Has the host keep the decisions so far: the application may end before the next step sends them. */
  function keepEdits() {
    if (rest === undefined) return;
    forgetRest();
    void inTurn(async () => {
      const { batch, busy } = now();
      if (!batch || batch.active || busy) return;
      const reply = await sendEdits(batch).catch(() => null);
      // The user may have gone on meanwhile.
      if (reply?.ok)
        set((state) => ({ batch: state.batch && { ...state.batch, revision: reply.value.revision } }));
    });
  }

  function forgetRest() {
    clearTimeout(rest);
    rest = undefined;
  }

  function decide(change: (batch: IntakeBatch) => IntakeBatch) {
    set(({ batch }) => ({ batch: batch && change(batch) }));
    clearTimeout(rest);
    rest = setTimeout(keepEdits, REST_MS);
  }

  async function step(work: (batch: IntakeBatch) => Promise<unknown>) {
    if (!now().batch || now().busy) return;
    set({ busy: true });
    forgetRest();
    await inTurn(async () => {
      const { batch } = now();
      if (batch) await work(batch);
    });
    set({ busy: false });
  }

  /** For the steps that the user asks for anew after a failure. */
  const retriedStep = (work: (batch: IntakeBatch) => Promise<unknown>) =>
    step((batch) => {
      set({ failed: false });
      return work(batch);
    });

  /** What the user tried to leave, and could not hand to the host. */
  let stranded: IntakeBatch | null = null;

  return {
    store,
    /** The documents were dropped on a form, which has to stay: nothing here may lead away from it. */
    coversForm: isFormOpen(),

    /** Begins the batch, or goes on with it. Returns its undo, which ends no import. */
    open() {
      const undos = [
        intake.onChanged((changedId) => {
          if (changedId === workspaceId) void follow();
        }),
        onConnectionReplaced(workspaceId, leave),
        () => window.removeEventListener("pagehide", keepEdits),
        forgetRest,
      ];
      window.addEventListener("pagehide", keepEdits);
      void start();
      return () => {
        for (const undo of undos) undo();
      };
    },

    edit(itemId: string, patch: ItemPatch) {
      decide((batch) => patchItem(batch, itemId, patch));
    },

    pause: () => retriedStep(({ id }) => take(intake.pause(workspaceId, id))),

    resume: () =>
      retriedStep(async (batch) => {
        const sent = await take(sendEdits(batch));
        if (sent) await take(intake.resume(workspaceId, { id: sent.id, ai: sent.ai }));
      }),

    save: () =>
      retriedStep(async (batch) => {
        const sent = await take(sendEdits(batch));
        if (sent) await take(intake.save(workspaceId, { id: sent.id, revision: sent.revision }));
      }),

    /** Work that has begun starts over; otherwise the next step tells the host. */
    async switchAi(ai: boolean) {
      const { batch } = now();
      if (batch && !batch.active) return decide(() => ({ ...batch, ai }));
      await step(async ({ id }) => {
        if (await take(intake.pause(workspaceId, id))) await take(intake.resume(workspaceId, { id, ai }));
      });
    },

    async reindex(item: IntakeItem) {
      const input = indexedDocument(item);
      const { batch } = now();
      if (!input || !batch || !(await answerTo(intake.reindex(workspaceId, input))).ok) return;
      const reply = await intake.read(workspaceId, batch.id).catch(() => null);
      const { batch: shown } = now();
      if (reply?.ok && shown && reply.value.revision >= shown.revision)
        show(withUnsentEdits(reply.value, shown));
    },

    /** The filed document, with all that the records know about it. */
    async readDocument(recordId: string) {
      const reply = await answerTo(intake.document(workspaceId, recordId));
      return reply.ok ? reply.value : null;
    },

    /**
     * Leaves the import, to be taken up again. False when something else runs, or when the host doesn't take the user's
     * decisions; who then leaves again without another change gives them up.
     */
    async close(): Promise<boolean> {
      if (now().busy) return false;
      let isHeld = false;
      await step(async (batch) => {
        const reply = await answerTo(batch.active ? intake.pause(workspaceId, batch.id) : sendEdits(batch));
        isHeld = !reply.ok && stranded !== batch;
        stranded = batch;
      });
      if (isHeld) return false;
      leave();
      return true;
    },
  };
}

export type ImportReview = ReturnType<typeof createImportReview>;
