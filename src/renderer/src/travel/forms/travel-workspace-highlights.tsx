import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";

interface TravelWorkspaceHighlightsProps {
  workspaceId: string;
  model: ZolModel;
  /** Only what concerns this trip; otherwise that of the whole workspace. */
  reference?: TravelOperationsState["reference"];
}

export function TravelWorkspaceHighlights(_: TravelWorkspaceHighlightsProps) {
  return null;
}
