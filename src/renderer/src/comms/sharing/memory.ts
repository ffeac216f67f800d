import { beginSignIn } from "@renderer/hosted/sign-ins";
import { formatIpcError } from "@renderer/util/ipc-error";
import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { MEMORY_CHANGED } from "@shared/comms/account-requests";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { parseJson } from "@shared/util/json";
import type * as z from "zod/mini";
import { createStore } from "zustand/vanilla";
import { filledTexts, list, number, record, text } from "../reply-parts";
import type { requestComms } from "../request";
import { isCode, needsSignIn } from "./failure-text";

const previewReply = record({
  /** What the assistant would remember, by message. */
  records: list(
    record({
      id: text,
      /** The time of the message, as it stands in the value. */
      at: text,
      value: text,
    }),
  ),
});

const pushReply = record({ operation: text, count: number });

interface MemoryState {
  open: boolean;
  records: z.infer<typeof previewReply>["records"];
  /** The ids of the ticked ones, in the order of ticking. */
  selected: string[];
  confirmed: boolean;
  busy: boolean;
  /** One of our texts, the host's own words, or both. */
  error: { text?: "changed" | "error" | "reconnect" | "reconnectFailed"; words?: string } | null;
  notice: { text: "queued" | "saved"; count: number } | null;
  /** The personal space is not connected, or without the right to write memories. */
  needsReconnect: boolean;
}

const START: MemoryState = {
  open: false,
  records: [],
  selected: [],
  confirmed: false,
  busy: false,
  error: null,
  notice: null,
  needsReconnect: false,
};

/** Copying messages of one conversation into the assistant's memory. Nothing leaves the computer before `save`. */
export function createMemory(id: string, request: typeof requestComms) {
  const store = createStore<MemoryState>(() => START);
  const { getState: now, setState: set } = store;
  /** Where the messages are kept that the user has taken out. */
  const key = `comms:not-remembered:v1:${id}`;

  function takenOut(): string[] {
    const { records, selected } = now();
    return records.map(({ id }) => id).filter((id) => !selected.includes(id));
  }

  /** One step at a time. */
  async function step(
    start: Partial<MemoryState>,
    run: () => Promise<Partial<MemoryState>>,
    failure: (words: string) => Partial<MemoryState>,
  ): Promise<void> {
    if (now().busy) return;
    set({ ...start, busy: true, error: null });
    const outcome = await run().catch((error: unknown) => failure(formatIpcError(error)));
    set({ ...outcome, busy: false });
  }

  const readPreview = async () => previewReply.parse(await request({ kind: "memoryPreview", id })).records;

  return {
    store,

    /** Everything that can be remembered is ticked, but for what the user has taken out before. */
    preview() {
      set({ open: true, confirmed: false });
      return step(
        { notice: null },
        async () => {
          const records = await readPreview();
          const out = [...takenOut(), ...filledTexts.parse(parseJson(readLocal(key) ?? ""))];
          const ids = records.map(({ id }) => id);
          return { records, selected: ids.filter((id) => id && !out.includes(id)) };
        },
        (words) => ({ error: words ? { words } : { text: "error" } }),
      );
    },

    close: () => set({ open: false }),
    confirm: (confirmed: boolean) => set({ confirmed }),
    select(messageId: string, isSelected: boolean) {
      const others = now().selected.filter((each) => each !== messageId);
      set({ selected: isSelected ? [...others, messageId] : others });
      const out = takenOut();
      keepText(key, out.length > 0 ? JSON.stringify(out) : null);
    },

    async save(): Promise<void> {
      const { confirmed, selected, records } = now();
      if (!confirmed || selected.length === 0) return;
      await step(
        { notice: null },
        async () => {
          const seen = records.filter((each) => selected.includes(each.id)).map(({ value }) => value);
          const push = { kind: "memoryPush", id, messageIds: selected, seen, confirm: true } as const;
          const reply = await request(push).catch((error: unknown) => {
            if (formatIpcError(error) !== MEMORY_CHANGED) throw error;
            return null;
          });
          // The user decides anew about the new words.
          if (!reply) return { records: await readPreview(), confirmed: false, error: { text: "changed" } };
          const { operation, count } = pushReply.parse(reply);
          const text = operation === "memory_queued" ? "queued" : "saved";
          return {
            notice: { text, count: count || selected.length },
            needsReconnect: false,
            confirmed: false,
          };
        },
        (words) => {
          if (needsSignIn(words) || words.toLowerCase().includes("reconnect"))
            return { needsReconnect: true, error: { text: "reconnect" } };
          return { needsReconnect: false, error: { text: "error", ...(isCode(words) && { words }) } };
        },
      );
    },

    /** Signs in to the personal space again, at the service where it was or else at the given one. */
    reconnect(serviceOrigin: string) {
      const { hosted } = oruDesktop;
      return step(
        {},
        async () => {
          const status = await hosted.status(PERSONAL_CONTENT_WORKSPACE_ID);
          const known = status.ok && status.value?.binding.origin;
          const origin = known || serviceOrigin;
          const reply = await beginSignIn(PERSONAL_CONTENT_WORKSPACE_ID, origin, (failure) =>
            set(failure ? { error: { text: "reconnect" } } : { needsReconnect: false, error: null }),
          );
          return reply.ok ? {} : { needsReconnect: false, error: { text: "reconnectFailed" } };
        },
        () => ({ error: { text: "reconnectFailed" } }),
      );
    },
  };
}

export type Memory = ReturnType<typeof createMemory>;
