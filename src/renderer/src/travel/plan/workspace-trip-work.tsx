import type { ZolModel } from "@shared/records/zol-model";

export interface WorkspaceTripWorkProps {
  workspaceId: string;
  model: ZolModel;
  /** The view around it has the heading. */
  embedded?: boolean;
}

/** What is left to do for the trips of a workspace. */
export function WorkspaceTripWork(_props: WorkspaceTripWorkProps) {
  return null;
}
