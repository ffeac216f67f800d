import { useReferencePreview } from "@renderer/references/previewed-reference";
import { useAppStore } from "@renderer/store/app-store";
import { useMediaQuery } from "@renderer/util/use-media-query";
import { useLayoutEffect } from "react";

function showSidebar(shown: boolean): void {
  const { sidebarOpen, toggleSidebar } = useAppStore.getState();
  if (sidebarOpen !== shown) toggleSidebar();
}

/** A small window has no room for a page between the sidebar and a reference, so the sidebar goes until that is closed. */
export function useRoomForPreview(): void {
  const isSmall = useMediaQuery("(max-width: 1100px)");
  const hasPreview = useReferencePreview(({ reference }) => reference !== null);
  const isCrowded = isSmall && hasPreview;
  useLayoutEffect(() => {
    if (!isCrowded || !useAppStore.getState().sidebarOpen) return;
    showSidebar(false);
    return () => showSidebar(true);
  }, [isCrowded]);
}
