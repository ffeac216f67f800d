/*
 * Gives a component the hosted connection of one workspace and keeps it current. The hook starts
 * one watcher per workspace id, which reads the status at once, then again on a change event, on
 * focus and on coming online. Each accepted reply goes to the hook's state and, if it holds a
 * connection, its name goes on to the app store. The cleanup stops the listening and discards
 * replies still under way.
 */
import { useAppStore } from "@renderer/store/app-store";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { useEffect, useState } from "react";

/** A reply of another account or hosted workspace never renames an entry. */
function withHostedWorkspaceName(workspace: WorkspaceRecord, id: string, connection: HostedConnection) {
  const { binding, workspaceName: name } = connection;
  const isSame =
    workspace.id === id &&
    workspace.hostedBinding &&
    hostedIdentity(workspace.hostedBinding) === hostedIdentity(binding);
  // Without a new name the same object goes back, so selectors that return this record see no
  // change.
  return isSame && workspace.name !== name ? { ...workspace, name } : workspace;
}

function adoptHostedName(id: string, connection: HostedConnection): void {
  useAppStore.setState(({ workspaces, activeWorkspace }) => ({
    workspaces: workspaces.map((workspace) => withHostedWorkspaceName(workspace, id, connection)),
    activeWorkspace: activeWorkspace && withHostedWorkspaceName(activeWorkspace, id, connection),
  }));
}

function watchConnection(workspaceId: string, report: (connection: HostedConnection | null) => void) {
  const listening = new AbortController();
  let latestRead = 0;

  async function read() {
    const thisRead = ++latestRead;
    const reply = await oruDesktop.hosted.status(workspaceId).catch(() => null);
    // Of two reads under way the first holds 1 while `latestRead` is 2, so its late answer is
    // dropped. A failed read reports nothing, and the last connection stays.
    if (!reply?.ok || thisRead !== latestRead || listening.signal.aborted) return;
    report(reply.value);
    if (reply.value) adoptHostedName(workspaceId, reply.value);
  }

  const unsubscribe = oruDesktop.hosted.onChanged((changedId) => changedId === workspaceId && read());
  for (const name of ["focus", "online"]) window.addEventListener(name, read, { signal: listening.signal });
  void read();

  return () => {
    unsubscribe();
    listening.abort();
  };
}

/** Null for a local workspace. While in use, it keeps the workspace's name in step with the hosted one. */
export function useHostedConnection(workspaceId: string): { connection: HostedConnection | null } {
  const [held, setHeld] = useState<{ workspaceId: string; connection: HostedConnection | null }>();
  useEffect(
    () => watchConnection(workspaceId, (connection) => setHeld({ workspaceId, connection })),
    [workspaceId],
  );
  // After a switch the state still holds the former workspace's connection until the first reply,
  // hence the check of the id.
  return { connection: held?.workspaceId === workspaceId ? held.connection : null };
}
