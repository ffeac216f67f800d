import type { ZolReference } from "@shared/content/workspace-references";
import { create } from "zustand";

/** Identity and label only, never the record's fields. */
export interface VisibleRecord {
  workspaceId: string;
  reference: ZolReference;
  title: string;
  /** The entity's label, not its key. */
  entity: string;
  viewedVersion?: number;
  /** A historical version is shown. */
  readOnly?: boolean;
}

interface WorkspaceContext {
  record: VisibleRecord | null;
  setRecord(record: VisibleRecord | null): void;
}

/** The hosted record on screen. */
export const useWorkspaceContext = create<WorkspaceContext>()((set) => ({
  record: null,
  setRecord: (record) => set({ record }),
}));
