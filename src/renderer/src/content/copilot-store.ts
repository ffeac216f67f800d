import { keepText } from "@renderer/util/unsaved-text";
import { useMediaQuery } from "@renderer/util/use-media-query";
import type { CopilotSnapshot } from "@shared/assistant/copilot";
import type { MouseEvent } from "react";
import { create } from "zustand";

const SHARING_KEY = "oru-desktop.sefa-page-sharing";

interface CopilotStore {
  open: boolean;
  /** How often she was asked for. */
  asked: number;
  /** Whether Sefa follows the user's page: it is told what is shown, and may open the workspace's pages. */
  sharing: boolean;
  /** Null until the host's first one arrives. */
  snapshot: CopilotSnapshot | null;
  /** How often a key of hers was saved or removed since the start: she looks again each time. */
  savedKeys: number;
  setOpen(open: boolean): void;
  setSharing(sharing: boolean): void;
  setSnapshot(snapshot: CopilotSnapshot): void;
}

/** Any screen may open Sefa's panel with it. */
export const useCopilotStore = create<CopilotStore>()((set) => ({
  open: false,
  asked: 0,
  sharing: readSharing(),
  snapshot: null,
  savedKeys: 0,
  setOpen: (open) => set(({ asked }) => ({ open, asked: open ? asked + 1 : asked })),
  setSharing(sharing) {
    // A window that opens again after its browser's death must not show what the user has just kept from Sefa.
    keepText(SHARING_KEY, sharing ? "following" : "paused");
    set({ sharing });
  },
  setSnapshot: (snapshot) => set({ snapshot }),
}));

/** For what opens her panel: whoever was writing goes on there after a look at her, so the press takes no focus. */
export const assistantOpener = {
  onMouseDown: (event: MouseEvent) => event.preventDefault(),
  onClick: () => useCopilotStore.getState().setOpen(true),
};

/** Off when the storage can't be read: the user may have paused it. */
function readSharing(): boolean {
  try {
    return localStorage.getItem(SHARING_KEY) !== "paused";
  } catch {
    return false;
  }
}

/** In a narrow window the panel lies over the page. */
export const useCompactCopilot = (): boolean => useMediaQuery("(max-width: 1100px)");
