import { useAppStore } from "@renderer/store/app-store";
import { type LiveReadOptions, useLiveRead } from "@renderer/util/use-live-read";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedAvailability, HostedConnection } from "@shared/hosted/hosted-workspace";
import { personalConnection } from "@shared/hosted/personal-connection";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { useEffect } from "react";

const AVAILABILITY_TEXTS: Record<HostedAvailability, TextKey> = {
  connected: "hosted.connected",
  offline: "hosted.offline",
  "sign-in-again": "hosted.signInAgain",
  "access-removed": "hosted.accessRemoved",
  "access-denied": "hosted.accessDenied",
  disconnected: "hosted.disconnected",
};

export function hostedLabel({ availability }: HostedConnection, t: Translate): string {
  return t(AVAILABILITY_TEXTS[availability]);
}

/** A reply of another account or hosted workspace never renames an entry. */
function withHostedWorkspaceName(
  workspace: WorkspaceRecord,
  id: string,
  { binding, workspaceName: name }: HostedConnection,
): WorkspaceRecord {
  const isSame =
    workspace.id === id &&
    workspace.hostedBinding &&
    hostedIdentity(workspace.hostedBinding) === hostedIdentity(binding);
  return isSame && workspace.name !== name ? { ...workspace, name } : workspace;
}

export function adoptHostedName(id: string, connection: HostedConnection): void {
  useAppStore.setState(({ workspaces, activeWorkspace }) => ({
    workspaces: workspaces.map((workspace) => withHostedWorkspaceName(workspace, id, connection)),
    activeWorkspace: activeWorkspace && withHostedWorkspaceName(activeWorkspace, id, connection),
  }));
}

/** What a view that opens begins with, until it has an answer of its own. */
type Memory = Pick<LiveReadOptions<HostedConnection | null>, "first" | "onSettled">;

/**
 * Null for a local workspace, and until the first answer. A failed read keeps the last connection. While in use, it
 * keeps the workspace's name in step with the hosted one. For the personal space, `sharedId` names the workspace that may
 * lead there too.
 */
export function useHostedConnection(
  workspaceId: string,
  sharedId?: string,
  memory?: Memory,
): {
  connection: HostedConnection | null;
  loading: boolean;
  refresh(): Promise<void>;
} {
  const { value, loading, refresh } = useLiveRead({
    key: JSON.stringify([workspaceId, sharedId]),
    async read() {
      const own = await oruDesktop.hosted.status(workspaceId);
      if (!own.ok || !sharedId) return own;
      const shared = await oruDesktop.hosted.status(sharedId);
      if (!shared.ok) return own.value ? own : shared;
      // A folder that shows its own pages again has left the account, and its personal space with it.
      const lender = shared.value?.showsOwnContent ? null : shared.value;
      return { ok: true, value: personalConnection(own.value, lender) };
    },
    // The event says neither what changed nor whether the service can be reached, so nothing shown goes for it.
    subscribe: (listener) =>
      oruDesktop.hosted.onChanged(
        (changedId) => [workspaceId, sharedId].includes(changedId) && listener("content"),
      ),
    keepsValue: () => true,
    ...memory,
  });
  useEffect(() => {
    if (value) adoptHostedName(workspaceId, value);
  }, [workspaceId, value]);
  return { connection: value, loading, refresh };
}

/** The connection that a workspace's pages come over. */
export function useContentConnection(workspaceId: string, memory?: Memory) {
  const activeId = useAppStore((state) => state.activeWorkspace?.id);
  return useHostedConnection(
    workspaceId,
    workspaceId === PERSONAL_CONTENT_WORKSPACE_ID ? activeId : undefined,
    memory,
  );
}
