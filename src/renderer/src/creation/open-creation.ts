import { create } from "zustand";
import type { FlowDialogProps } from "./flow/flow-dialog";
import type { ZolCreateDialogProps } from "./record-create-dialog";

/** One record in a single form, or in the steps of a flow. */
export type Creation = Omit<ZolCreateDialogProps, "onClose"> | Omit<FlowDialogProps, "onClose">;

/**
 * The creation dialog that is open above the window. It belongs to no view: those of a workspace are drawn anew
 * whenever its records are read afresh, and what the user has typed must outlast that.
 */
export const useOpenCreation = create<{ creation: Creation | null }>()(() => ({ creation: null }));

export const closeCreation = () => useOpenCreation.setState({ creation: null });
