import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { create } from "zustand";
import { codeOf, isView } from "./layout/views";

/** In the window's session storage, which outlives a reload but not the window. */
const VIEW_STORAGE_KEY = "oru-desktop.view";

const viewBeforeReload = sessionStorage.getItem(VIEW_STORAGE_KEY);

/** A host that is slow to name the first view is not waited for. */
const FRAME_TIMEOUT_MS = 1000;

/** True until the first view is there; home, where the store begins, must not flash up before another one. */
export const useRestoringView = create(() => true);

/** The window's frame is drawn together with its first view: one drawing, where each on its own would need several. */
export const useFrameDue = create(() => false);
const frameTimer = setTimeout(() => useFrameDue.setState(true), FRAME_TIMEOUT_MS);

function firstView(openToHome: boolean, hasActiveWorkspace: boolean): AppView {
  if (isView(viewBeforeReload)) return viewBeforeReload;
  if (!openToHome) return "chat";
  return hasActiveWorkspace ? "project" : "home";
}

/** Nearly everybody has a workspace, which is not known yet. */
export async function loadFirstView(openToHome: boolean): Promise<void> {
  await codeOf(firstView(openToHome, true))?.preload();
}

export const beginsWithChat = (openToHome: boolean) => firstView(openToHome, true) === "chat";

export function showFirstView(openToHome: boolean): void {
  const { currentView, activeWorkspace, setCurrentView } = useAppStore.getState();
  // A click or a notification may have chosen a view meanwhile.
  if (currentView === useAppStore.getInitialState().currentView)
    setCurrentView(firstView(openToHome, activeWorkspace !== null));
  clearTimeout(frameTimer);
  useRestoringView.setState(false);
  useFrameDue.setState(true);
  window.addEventListener("pagehide", () =>
    sessionStorage.setItem(VIEW_STORAGE_KEY, useAppStore.getState().currentView),
  );
}
