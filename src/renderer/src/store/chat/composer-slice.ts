import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import type { ChatAttachment } from "@shared/files/attachment-rules";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { without } from "@shared/util/records";
import type { Store } from "../store";

export interface ComposerDraft {
  text: string;
  attachments: ChatAttachment[];
}

export const EMPTY_COMPOSER_DRAFT: ComposerDraft = { text: "", attachments: [] };

/** Unsent texts outlive the window, however it ends. Attachments may be large, and stay behind. */
const DRAFTS_STORAGE_KEY = "oru-desktop.composer-drafts";

function keptDrafts(): Record<string, ComposerDraft> {
  const texts = parseJson(readLocal(DRAFTS_STORAGE_KEY) ?? "");
  if (!isObject(texts)) return {};
  return Object.fromEntries(
    Object.entries(texts).flatMap(([id, text]) => (isString(text) ? [[id, { text, attachments: [] }]] : [])),
  );
}

function keepDrafts({ get, memory }: Store): void {
  const { composerDrafts, returnedDrafts } = get();
  const drafts = { ...composerDrafts };
  // Each goes in front of what is there, so the latest comes first.
  for (const [id, draft] of [...Object.entries(returnedDrafts), ...memory.waitingDrafts.toReversed()])
    drafts[id] = joinDrafts(draft, drafts[id] ?? EMPTY_COMPOSER_DRAFT);
  const texts = Object.entries(drafts).flatMap(([id, { text }]) => (text ? [[id, text]] : []));
  keepText(DRAFTS_STORAGE_KEY, texts.length ? JSON.stringify(Object.fromEntries(texts)) : null);
}

interface PendingInsert {
  text: string;
  /** Makes inserting the same text twice a change. */
  nonce: number;
  /** The text replaces the composer's instead of going in at the caret. */
  replace: boolean;
}

/** Drafts are kept by workspace id; the empty id stands for no workspace. */
export interface ComposerSlice {
  composerDrafts: Record<string, ComposerDraft>;
  /** Prompts that could not be sent, waiting for their workspace's composer to take them back. */
  returnedDrafts: Record<string, ComposerDraft>;
  pendingInsert: PendingInsert | null;
  composerFocusRequested: boolean;

  saveComposerDraft(workspaceId: string, draft: ComposerDraft): void;
  /** The user takes what they have written along to another workspace, whose own draft stays. */
  moveComposerDraft(from: string, to: string): void;
  takeReturnedDraft(workspaceId: string): ComposerDraft | undefined;
  insertPrompt(text: string, replace?: boolean): void;
  clearPendingInsert(): void;
}

/** Both texts, a blank line apart, and each attachment once. */
export function joinDrafts(first: ComposerDraft, second: ComposerDraft): ComposerDraft {
  const isNew = ({ path }: ChatAttachment) => !first.attachments.some((held) => held.path === path);
  return {
    text: [first.text, second.text].filter(Boolean).join("\n\n"),
    attachments: [...first.attachments, ...second.attachments.filter(isNew)],
  };
}

/** A prompt that waits for its engine is in no text box and no session, so it is kept until the undo is called. */
export function keepWaitingDraft(store: Store, workspaceId: string, draft: ComposerDraft): () => void {
  const { memory } = store;
  const waiting: [string, ComposerDraft] = [workspaceId, draft];
  memory.waitingDrafts = [...memory.waitingDrafts, waiting];
  keepDrafts(store);
  return () => {
    memory.waitingDrafts = memory.waitingDrafts.filter((other) => other !== waiting);
    keepDrafts(store);
  };
}

export function returnDraft(store: Store, workspaceId: string, draft: ComposerDraft): void {
  const { get, set } = store;
  const { returnedDrafts } = get();
  const waiting = returnedDrafts[workspaceId] ?? EMPTY_COMPOSER_DRAFT;
  set({ returnedDrafts: { ...returnedDrafts, [workspaceId]: joinDrafts(waiting, draft) } });
  keepDrafts(store);
}

export const createComposerSlice = (store: Store): ComposerSlice => {
  const { get, set } = store;
  return {
    composerDrafts: keptDrafts(),
    returnedDrafts: {},
    pendingInsert: null,
    composerFocusRequested: false,

    saveComposerDraft(workspaceId, draft) {
      const { composerDrafts, workspaces } = get();
      const hasContent = draft.text !== "" || draft.attachments.length > 0;
      const hasHome = workspaceId === "" || workspaces.some(({ id }) => id === workspaceId);
      set({
        composerDrafts:
          hasContent && hasHome
            ? { ...composerDrafts, [workspaceId]: draft }
            : without(composerDrafts, workspaceId),
      });
      keepDrafts(store);
    },

    moveComposerDraft(from, to) {
      const draft = get().composerDrafts[from];
      if (!draft || from === to) return;
      get().saveComposerDraft(from, EMPTY_COMPOSER_DRAFT);
      returnDraft(store, to, draft);
    },

    takeReturnedDraft(workspaceId) {
      const { returnedDrafts } = get();
      const draft = returnedDrafts[workspaceId];
      if (draft) set({ returnedDrafts: without(returnedDrafts, workspaceId) });
      return draft;
    },

    insertPrompt(text, replace = false) {
      get().setCurrentView("chat");
      set({ notePickerOpen: false, pendingInsert: { text, nonce: Date.now(), replace } });
    },
    clearPendingInsert: () => set({ pendingInsert: null }),
  };
};
