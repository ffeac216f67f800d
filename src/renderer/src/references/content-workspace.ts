import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";

/** The workspace on whose behalf references are resolved: the one that the hub shows, else the active one. */
export function contentWorkspace(): string | undefined {
  return useContentNavigation.getState().target?.workspaceId || useAppStore.getState().activeWorkspace?.id;
}

export function useContentWorkspace(): string | undefined {
  const shown = useContentNavigation((state) => state.target?.workspaceId);
  const active = useAppStore((state) => state.activeWorkspace?.id);
  return shown || active;
}
