import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { create } from "zustand";
import { codeOf, isView, isViewBuilt } from "./layout/views";

/** In the window's session storage, which outlives a reload but not the window. */
const VIEW_STORAGE_KEY = "oru-desktop.view";

const viewBeforeReload = sessionStorage.getItem(VIEW_STORAGE_KEY);

/** True while a view other than home is on its way, as after a reload; home must not flash up meanwhile. */
export const useRestoringView = create(() => isView(viewBeforeReload));

function firstView(openToHome: boolean, hasActiveWorkspace: boolean): AppView {
  if (isView(viewBeforeReload)) return viewBeforeReload;
  if (!openToHome) return "chat";
  return hasActiveWorkspace && isViewBuilt("project") ? "project" : "home";
}

export async function loadFirstView(openToHome: boolean): Promise<void> {
  if (!openToHome) useRestoringView.setState(true);
  await codeOf(firstView(openToHome, false))?.preload();
}

export function showFirstView(openToHome: boolean): void {
  const { currentView, activeWorkspace, setCurrentView } = useAppStore.getState();
  // A click or a notification may have chosen a view meanwhile.
  if (currentView === useAppStore.getInitialState().currentView)
    setCurrentView(firstView(openToHome, activeWorkspace !== null));
  useRestoringView.setState(false);
  window.addEventListener("pagehide", () =>
    sessionStorage.setItem(VIEW_STORAGE_KEY, useAppStore.getState().currentView),
  );
}
