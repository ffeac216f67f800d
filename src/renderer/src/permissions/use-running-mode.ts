import { useAppStore } from "@renderer/store/app-store";
import type { PermissionMode } from "@shared/permissions/permission-mode";
import { isWorking } from "@shared/workspaces/session-runtime";

/** The mode that the turn on view obeys. It may have begun before the user chose another. */
export function useRunningMode(): PermissionMode | undefined {
  return useAppStore(({ activeSessionRuntimeId, sessionRuntimes }) => {
    const tab = activeSessionRuntimeId ? sessionRuntimes[activeSessionRuntimeId] : undefined;
    return tab && isWorking(tab) ? tab.rights?.mode : undefined;
  });
}
