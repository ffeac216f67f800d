import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { sidePanelHidesPreview } from "@renderer/store/interface/preview-slice";
import type { SidePanes } from "./pane-layout";

export interface SideContents extends SidePanes {
  showDiff: boolean;
  showTasks: boolean;
}

/** What the side panel holds; null while it is closed. */
export function useSideContents(): SideContents | null {
  const technical = useConversationPresentation((state) => state.technicalDetails);
  // A selection that the calm chat doesn't show covers no preview either.
  const selection = useAppStore((state) => (technical ? state.chatSidePanel : null));
  const preview = useAppStore((state) =>
    sidePanelHidesPreview(selection) ? undefined : state.previewTarget?.kind,
  );
  if (!selection && !preview) return null;
  return {
    showFileTree: selection === "files",
    showEditor: preview === "code",
    showImage: preview === "image",
    showDiff: selection === "diff",
    showTasks: selection === "tasks",
  };
}
