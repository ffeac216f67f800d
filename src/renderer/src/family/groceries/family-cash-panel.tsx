export interface FamilyCashPanelProps {
  workspaceId: string;
  workspaceName: string;
  section: "family-money" | "family-properties" | "family-investments";
  /** Whether the record model has a family writer. */
  writer: boolean;
}

/** A dated snapshot of what each entity of the household spent and received in a month. */
export function FamilyCashPanel({ workspaceName }: FamilyCashPanelProps) {
  return workspaceName;
}
