import { useAppStore } from "@renderer/store/app-store";
import { create } from "zustand";

export interface GroceryTarget {
  workspaceId: string;
  /** The week's Sunday. */
  week: string;
  /** Tells two requests for the same week apart. */
  nonce: number;
}

interface GroceryNavigation {
  target: GroceryTarget | null;
  open(workspaceId: string, week: string): void;
}

/** Asks the groceries view for a week. It follows once its own draft is saved or discarded. */
export const useGroceryNavigation = create<GroceryNavigation>()((set, get) => ({
  target: null,
  open: (workspaceId, week) => set({ target: { workspaceId, week, nonce: (get().target?.nonce ?? 0) + 1 } }),
}));

export function openGroceryWeek(workspaceId: string, week: string): void {
  useGroceryNavigation.getState().open(workspaceId, week);
  useAppStore.getState().setCurrentView("groceries");
}
