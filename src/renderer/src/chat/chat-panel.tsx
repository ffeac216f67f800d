import { FileSearch } from "@renderer/files/file-search";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { isChatVisible, isFileWatchDemanded } from "@renderer/store/interface/visibility";
import { quietly } from "@renderer/store/quietly";
import { TerminalPanel } from "@renderer/terminal/terminal-panel";
import { readClientWidth, useElementMeasure } from "@renderer/util/element-measure";
import { useEffect } from "react";
import { ChatColumn } from "./chat-column";
import { resolvePaneGrid, resolvePaneLayout, sidePanelContentMinWidth } from "./panes/pane-layout";
import { SidePanel } from "./panes/side-panel";
import { useSideContents } from "./panes/use-side-contents";
import { ReviewRail } from "./review/review-rail";
import "./chat-panel.css";

/** The one place that tells the host whether the workspace's files have to be watched. */
function useFileWatchDemand(): void {
  const demanded = useAppStore(isFileWatchDemanded);
  useEffect(() => {
    void quietly(oruDesktop.files.setWatchDemand(demanded));
    return () => void quietly(oruDesktop.files.setWatchDemand(false));
  }, [demanded]);
}

/** Mounted once, and only hidden while another view is shown. */
export function ChatPanel() {
  const technical = useConversationPresentation((state) => state.technicalDetails);
  const reviewWanted = useAppStore((state) => state.reviewOpen && isChatVisible(state));
  const fileSearchOpen = useAppStore((state) => state.fileSearchOpen);
  const toggleFileSearch = useAppStore((state) => state.toggleFileSearch);
  const [rowWidth, rowRef] = useElementMeasure(readClientWidth, Number.POSITIVE_INFINITY);
  const side = useSideContents();
  const layout = resolvePaneLayout(rowWidth, side && sidePanelContentMinWidth(side), reviewWanted);
  useFileWatchDemand();

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div ref={rowRef} className="chat-row" style={resolvePaneGrid(layout)}>
        <ChatColumn />
        <SidePanel contents={side} layout={layout} />
        {layout.review && <ReviewRail placement={layout.review} />}
      </div>
      <div className="flex-none" hidden={!technical}>
        <TerminalPanel />
      </div>
      <FileSearch isOpen={fileSearchOpen} onClose={toggleFileSearch} />
    </div>
  );
}
