/*
 * Derives the hub's place from the current view and the navigation target. Without a target it is
 * home, and a record's entity takes precedence over the target's own key.
 */
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { HubPlace } from "./navigation-entries";

export function useCurrentPlace(): HubPlace {
  const inHub = useAppStore((state) => state.currentView === "project");
  const target = useContentNavigation((state) => state.target);
  return {
    inHub,
    section: target?.section ?? "home",
    entityKey: target?.record?.entity ?? target?.entityKey,
  };
}
