/** A write to a hosted workspace that was interrupted and can be sent again. */
export interface PendingHostedRequest {
  id: string;
  /** The operation it asks for. */
  method: string;
  createdAt: number;
}

export interface WorkspaceRename {
  name: string;
  /** The name the user saw; another one at the service is a conflict. */
  expectedName: string;
  requestId: string;
}
