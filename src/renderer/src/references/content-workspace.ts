import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { ContentReference } from "@shared/content/workspace-references";

/**
 * The workspace on whose behalf a reference is resolved: the one that the hub shows, else the active one. The personal
 * space has no records of its own, so those that its pages mention are looked for in the active workspace beside it.
 */
function workspaceFor({ authority }: ContentReference, shown?: string, active?: string): string | undefined {
  const isBeside = authority === "zol" && shown === PERSONAL_CONTENT_WORKSPACE_ID;
  return (isBeside && active) || shown || active;
}

export function contentWorkspace(reference: ContentReference): string | undefined {
  const { target } = useContentNavigation.getState();
  return workspaceFor(reference, target?.workspaceId, useAppStore.getState().activeWorkspace?.id);
}

export function useContentWorkspace(reference: ContentReference): string | undefined {
  const shown = useContentNavigation((state) => state.target?.workspaceId);
  const active = useAppStore((state) => state.activeWorkspace?.id);
  return workspaceFor(reference, shown, active);
}
