import { useOnceLoaded } from "@renderer/kit/on-demand";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { sidePanelHidesPreview } from "@renderer/store/interface/preview-slice";
import type { SidePanes } from "./pane-layout";
import { DiffViewer, FilePreview, FileTree, ImageViewer, TasksPane } from "./panels";

export interface SideContents extends SidePanes {
  showDiff: boolean;
  showTasks: boolean;
}

const PANELS = { files: FileTree, diff: DiffViewer, tasks: TasksPane };
const PREVIEWS = { code: FilePreview, image: ImageViewer };

/** What the side panel holds; null while it is closed. */
export function useSideContents(): SideContents | null {
  const technical = useConversationPresentation((state) => state.technicalDetails);
  // A selection that the calm chat doesn't show covers no preview either.
  const chosen = useAppStore((state) => (technical ? state.chatSidePanel : null));
  const selection = useOnceLoaded(chosen, chosen ? PANELS[chosen] : undefined);
  const kind = useAppStore((state) =>
    sidePanelHidesPreview(selection) ? undefined : state.previewTarget?.kind,
  );
  // A viewer reads its file from the store, so the old one can't stay while the next is loaded.
  const preview = useOnceLoaded(kind, kind && PREVIEWS[kind]) === kind ? kind : undefined;
  if (!selection && !preview) return null;
  return {
    showFileTree: selection === "files",
    showEditor: preview === "code",
    showImage: preview === "image",
    showDiff: selection === "diff",
    showTasks: selection === "tasks",
  };
}
