import { useReferencePreview } from "@renderer/references/previewed-reference";
import { useAppStore } from "@renderer/store/app-store";
import { useElementMeasure } from "@renderer/util/element-measure";
import { useMediaQuery } from "@renderer/util/use-media-query";
import { useEffectEvent, useLayoutEffect } from "react";

/** What a page keeps between the panels. */
export const LEAST_PAGE_WIDTH = 480;
const LEAST_SIDEBAR_REMS = 16;

/** Of a box as wide as all that stands beside the preview. */
function readRoom({ clientWidth }: HTMLElement): "page and sidebar" | "page" | "none" {
  const rem = Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
  if (clientWidth >= LEAST_PAGE_WIDTH + LEAST_SIDEBAR_REMS * rem) return "page and sidebar";
  return clientWidth >= LEAST_PAGE_WIDTH ? "page" : "none";
}

function showSidebar(shown: boolean): void {
  const { sidebarOpen, toggleSidebar } = useAppStore.getState();
  if (sidebarOpen !== shown) toggleSidebar();
}

/**
 * Where a page has no room between the sidebar and a reference, the sidebar goes until that is closed, and opens above the
 * page, as it does in any narrow window. Where that isn't enough, the reference covers the page, too.
 */
export function useRoomForPreview() {
  const isNarrow = useMediaQuery("(max-width: 700px)");
  const hasPreview = useReferencePreview(({ reference }) => reference !== null);
  const [room, besidePreview] = useElementMeasure(readRoom, "page and sidebar");
  const isCrowded = hasPreview && room !== "page and sidebar";
  // In a window that became narrow meanwhile, it would lie over the page.
  const bringBack = useEffectEvent(() => !isNarrow && showSidebar(true));
  useLayoutEffect(() => {
    if (!isCrowded || !useAppStore.getState().sidebarOpen) return;
    showSidebar(false);
    return () => void bringBack();
  }, [isCrowded]);
  useLayoutEffect(() => {
    if (isNarrow) showSidebar(false);
  }, [isNarrow]);
  return {
    besidePreview,
    sidebarCovers: isNarrow || isCrowded,
    previewCovers: hasPreview && room === "none",
  };
}
