import type { ComposerDraft } from "@shared/engine/sent-message";
import { without } from "@shared/util/records";
import type { Store } from "../store";
import { EMPTY_COMPOSER_DRAFT, joinDrafts, keepDrafts, keptComposerDrafts } from "./composer-drafts";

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
    composerDrafts: keptComposerDrafts().composerDrafts,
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
