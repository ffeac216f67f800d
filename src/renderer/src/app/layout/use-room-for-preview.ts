import { useNarrowWorkspace } from "@renderer/frame/use-narrow-workspace";
import { useReferencePreview } from "@renderer/references/previewed-reference";
import { useAppStore } from "@renderer/store/app-store";
import { useMediaQuery } from "@renderer/util/use-media-query";
import { useEffectEvent, useLayoutEffect } from "react";

function showSidebar(shown: boolean): void {
  const { sidebarOpen, toggleSidebar } = useAppStore.getState();
  if (sidebarOpen !== shown) toggleSidebar();
}

/** A small window has no room for a page between the sidebar and a reference, so the sidebar goes until that is closed. */
export function useRoomForPreview(): void {
  const isSmall = useMediaQuery("(max-width: 1100px)");
  const hasPreview = useReferencePreview(({ reference }) => reference !== null);
  const isCrowded = isSmall && hasPreview;
  const isNarrow = useNarrowWorkspace();
  // In a window that became narrow meanwhile, it would lie over the page.
  const bringBack = useEffectEvent(() => !isNarrow && showSidebar(true));
  useLayoutEffect(() => {
    if (!isCrowded || !useAppStore.getState().sidebarOpen) return;
    showSidebar(false);
    return () => void bringBack();
  }, [isCrowded]);
}
