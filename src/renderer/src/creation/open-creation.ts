import { create } from "zustand";
import type { ZolCreateDialogProps } from "./record-create-dialog";

export type Creation = Omit<ZolCreateDialogProps, "onClose">;

/**
 * The creation dialog that is open above the window. It belongs to no view: those of a workspace are drawn anew
 * whenever its records are read afresh, and what the user has typed must outlast that.
 */
export const useOpenCreation = create<{ creation: Creation | null }>()(() => ({ creation: null }));

export const closeCreation = () => useOpenCreation.setState({ creation: null });
