import type { ContentSection } from "@renderer/navigation/navigation-target";

export interface FamilyCoveragePanelProps {
  workspaceId: string;
  /** An area of the household, or "home" for all that is covered. */
  section: ContentSection;
}

/** What the household's sources have been collected for, and how recently. */
export function FamilyCoveragePanel({ workspaceId }: FamilyCoveragePanelProps) {
  return workspaceId;
}
