import type { PendingCreation } from "@shared/records/pending-writes";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { type ComponentType, createContext } from "react";
import { create } from "zustand";
import type { CreationFlowOptions } from "./flow/use-creation-flow";
import type { CreationContext, NewValues } from "./new-record";

export interface FlowDialogProps extends CreationFlowOptions {
  /** What the flow creates. */
  entity: ZolEntity;
}

export interface ZolCreateDialogProps {
  workspaceId: string;
  /** The workspace's name. */
  name: string;
  model: ZolModel;
  entity: ZolEntity;
  initialValues?: NewValues;
  /** A creation to finish, exactly as it was sent. */
  pending?: PendingCreation;
  context?: CreationContext;
  /** Has the dialog go over to the model as it is now. */
  readModel(): Promise<void>;
  onClose(): void;
  onCreated?(record: ZolRecord): void;
  navigateOnCreated?: boolean;
}

/** One record in a single form, or in the steps of a flow. */
export type Creation =
  Omit<ZolCreateDialogProps, "readModel" | "onClose"> | Omit<FlowDialogProps, "readModel" | "onClose">;

/**
 * The creation dialog that is open above the window. It belongs to no view: those of a workspace are drawn anew
 * whenever its records are read afresh, and what the user has typed must outlast that.
 */
export const useOpenCreation = create<{ creation: Creation | null }>()(() => ({ creation: null }));

/** The dialog of a creation, handed in from the top of the window: a form in it can open the next one. */
export const CreationDialogContext = createContext<ComponentType<{
  creation: Creation;
  onClose(): void;
}> | null>(null);

export const closeCreation = () => useOpenCreation.setState({ creation: null });
