import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";
/** What the parts of the timesheet share. */
export interface TimesheetProps {
  workspaceId: string;
  model: ZolModel;
  /** None for the whole workspace. */
  reference: ZolReference | null;
  state: TravelOperationsState;
  refresh(): void;
}

/** The entries that are chosen to be billed, by their ids. */
export interface Selection {
  ids: string[];
  toggle(id: string): void;
}
