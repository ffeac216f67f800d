import type { Store } from "../store";

/** A note that is being started from a text. */
export interface NoteSlice {
  noteDraft: string | null;
  noteDraftWorkspace: string | null;
  /** The session and the message the text came from, joined by ":". */
  noteDraftSource: string | null;

  startNoteFromText(text: string, workspaceId?: string, messageId?: string): void;
  clearNoteDraft(): void;
}

export const createNoteSlice = ({ get, set }: Store): NoteSlice => ({
  noteDraft: null,
  noteDraftWorkspace: null,
  noteDraftSource: null,

  startNoteFromText(text, workspaceId, messageId) {
    const { sessionState, activeWorkspace } = get();
    const source = [sessionState?.sessionId, messageId].filter(Boolean).join(":");
    set({
      noteDraft: text,
      notePickerOpen: false,
      noteDraftWorkspace: workspaceId ?? activeWorkspace?.id ?? null,
      noteDraftSource: text && source ? source : null,
    });
  },

  clearNoteDraft: () => set({ noteDraft: null }),
});
