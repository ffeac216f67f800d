import type { Store } from "../store";

/** `setId` null asks for a new repository set. */
type LinkedTaskDialog = { view: "start" } | { view: "edit"; setId: string | null };

/** Which of the application's dialogs and pickers are open. */
export interface DialogSlice {
  notePickerOpen: boolean;
  commandPaletteOpen: boolean;
  workspaceSearchOpen: boolean;
  taskLauncherOpen: boolean;
  linkedTaskDialog: LinkedTaskDialog | null;
  modelPickerOpen: boolean;

  setNotePickerOpen(open: boolean): void;
  /** The palette and the workspace search close each other. */
  setCommandPalette(open: boolean): void;
  setWorkspaceSearch(open: boolean): void;
  setTaskLauncherOpen(open: boolean): void;
  setLinkedTaskDialog(dialog: LinkedTaskDialog | null): void;
  /** It belongs to the composer, so the chat comes forward. */
  requestModelSelectorOpen(): void;
}

export const createDialogSlice = ({ get, set }: Store): DialogSlice => ({
  notePickerOpen: false,
  commandPaletteOpen: false,
  workspaceSearchOpen: false,
  taskLauncherOpen: false,
  linkedTaskDialog: null,
  modelPickerOpen: false,

  setNotePickerOpen: (notePickerOpen) => set({ notePickerOpen }),
  setCommandPalette: (open) => set({ commandPaletteOpen: open, ...(open && { workspaceSearchOpen: false }) }),
  setWorkspaceSearch: (open) =>
    set({ workspaceSearchOpen: open, ...(open && { commandPaletteOpen: false }) }),
  setTaskLauncherOpen: (taskLauncherOpen) => set({ taskLauncherOpen }),
  setLinkedTaskDialog: (linkedTaskDialog) => set({ linkedTaskDialog }),
  requestModelSelectorOpen() {
    get().setCurrentView("chat");
    set({ modelPickerOpen: true });
  },
});
