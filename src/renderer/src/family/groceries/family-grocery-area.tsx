export interface FamilyGroceryAreaProps {
  workspaceId: string;
  workspaceName: string;
  /** Whether the record model has a family writer. */
  writer: boolean;
}

/** One week of the household's grocery plan as its records hold it, with the requests for it. */
export function FamilyGroceryArea({ workspaceName }: FamilyGroceryAreaProps) {
  return workspaceName;
}
