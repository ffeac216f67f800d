import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { create } from "zustand";
import { codeOf, isView } from "./layout/views";

/** In the window's session storage, which outlives a reload but not the window. */
const VIEW_STORAGE_KEY = "oru-desktop.view";

const viewBeforeReload = sessionStorage.getItem(VIEW_STORAGE_KEY);

/** True until the first view is there; home, where the store begins, must not flash up before another one. */
export const useRestoringView = create(() => true);

function firstView(openToHome: boolean, hasActiveWorkspace: boolean): AppView {
  if (isView(viewBeforeReload)) return viewBeforeReload;
  if (!openToHome) return "chat";
  return hasActiveWorkspace ? "project" : "home";
}

/** Nearly everybody has a workspace, which is not known yet. */
export async function loadFirstView(openToHome: boolean): Promise<void> {
  await codeOf(firstView(openToHome, true))?.preload();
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
