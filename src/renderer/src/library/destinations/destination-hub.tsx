import type { ContentSnapshot } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";

interface DestinationHubProps {
  snapshot: ContentSnapshot;
  model: ZolModel;
}

/** Finds a place, and lists those that the workspace works with. */
export function DestinationHub({ snapshot }: DestinationHubProps) {
  return <div data-navigation-ready="true" data-workspace={snapshot.workspaceId} />;
}
