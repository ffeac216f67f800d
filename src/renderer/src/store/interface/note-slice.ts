import type { Store } from "../store";

/** A note that is being started from a text. */
export interface NoteSlice {
  noteDraft: string | null;
  noteDraftWorkspace: string | null;
  /** The session and the message the text came from, joined by ":". */
  noteDraftSource: string | null;
  /** The text with its lists, links and tables, if it was marked on the screen. */
  noteDraftMarkup: string;

  startNoteFromText(text: string, workspaceId?: string, messageId?: string, markup?: string): void;
  clearNoteDraft(): void;
}

export const createNoteSlice = ({ get, set }: Store): NoteSlice => ({
  noteDraft: null,
  noteDraftWorkspace: null,
  noteDraftSource: null,
  noteDraftMarkup: "",

  startNoteFromText(text, workspaceId, messageId, markup = "") {
    const { sessionState, activeWorkspace } = get();
    const source = [sessionState?.sessionId, messageId].filter(Boolean).join(":");
    set({
      noteDraft: text,
      notePickerOpen: false,
      noteDraftWorkspace: workspaceId ?? activeWorkspace?.id ?? null,
      noteDraftSource: text && source ? source : null,
      noteDraftMarkup: markup,
    });
  },

  clearNoteDraft: () => set({ noteDraft: null }),
});
