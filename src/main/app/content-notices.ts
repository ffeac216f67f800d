import type { IpcContext } from "@main/ipc/context";

export type ContentNotices = ReturnType<typeof contentNotices>;

/** What the page hears when something of the content half changed. Each takes the workspace's id. */
export function contentNotices({ broadcast }: Pick<IpcContext, "broadcast">) {
  const contentChanged = (workspaceId: string) => broadcast("content:changed", workspaceId);
  /** What is shown of the records stays until the new values are there. */
  const recordsChanged = (workspaceId: string) =>
    broadcast("zol:changed", { workspaceId, reason: "content" });
  /** What is shown of the records may belong to somebody else now, and goes at once. */
  const recordConnectionChanged = (workspaceId: string) => broadcast("zol:changed", workspaceId);

  function bothChanged(workspaceId: string): void {
    contentChanged(workspaceId);
    recordsChanged(workspaceId);
  }

  function proposalsChanged(workspaceId: string): void {
    broadcast("changes:changed", workspaceId);
    bothChanged(workspaceId);
  }

  /** `saved`: documents were filed, or can be found now. */
  function intakeChanged(workspaceId: string, saved: boolean): void {
    broadcast("intake:changed", workspaceId);
    if (saved) bothChanged(workspaceId);
  }

  function hostedChanged(workspaceId: string): void {
    broadcast("hosted:changed", workspaceId);
    contentChanged(workspaceId);
  }

  function schemaChanged(workspaceId: string, action: string): void {
    broadcast("schema:changed", workspaceId);
    if (action === "apply") recordsChanged(workspaceId);
  }

  return {
    contentChanged,
    recordsChanged,
    recordConnectionChanged,
    bothChanged,
    proposalsChanged,
    intakeChanged,
    hostedChanged,
    schemaChanged,
  };
}
