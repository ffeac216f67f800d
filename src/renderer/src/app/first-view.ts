import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { isView, isViewBuilt } from "./layout/views";

/** In the window's session storage, which outlives a reload but not the window. */
const VIEW_STORAGE_KEY = "oru-desktop.view";

export function firstView(openToHome: boolean, hasActiveWorkspace: boolean): AppView {
  const beforeReload = sessionStorage.getItem(VIEW_STORAGE_KEY);
  if (isView(beforeReload)) return beforeReload;
  if (!openToHome) return "chat";
  return hasActiveWorkspace && isViewBuilt("project") ? "project" : "home";
}

export function rememberViewForReload(): void {
  window.addEventListener("pagehide", () =>
    sessionStorage.setItem(VIEW_STORAGE_KEY, useAppStore.getState().currentView),
  );
}
