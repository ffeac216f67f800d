import { useCopilotStore } from "@renderer/content/copilot-store";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useReferencePreview } from "@renderer/references/previewed-reference";
import { useAppStore } from "@renderer/store/app-store";
import { useEffect } from "react";

/** Closes a panel that lies over the page as soon as something in it has led the user elsewhere. */
export function useGivingWay(active: boolean): void {
  useEffect(() => {
    if (!active) return;
    const close = () => useCopilotStore.getState().setOpen(false);
    const undos = [
      useAppStore.subscribe((now, before) => now.currentView !== before.currentView && close()),
      useContentNavigation.subscribe((now, before) => now.target !== before.target && close()),
      useReferencePreview.subscribe(({ reference }) => reference && close()),
    ];
    return () => {
      for (const undo of undos) undo();
    };
  }, [active]);
}
